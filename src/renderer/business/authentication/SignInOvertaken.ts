/** The session went another way while a sign-in was under way: what has happened since holds. */
export class SignInOvertaken extends Error {
  constructor() {
    super('The sign-in was overtaken')
  }
}
