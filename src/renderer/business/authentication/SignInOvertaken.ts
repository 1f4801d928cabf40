/** The session's state has changed during a sign-in: the new state stays, and the sign-in has no effect. */
export class SignInOvertaken extends Error {
  constructor() {
    super('The sign-in was overtaken')
  }
}
