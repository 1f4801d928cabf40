import { whileWanted } from '@/renderer/utils/given-up'
import type { Context, RootState } from './tables'

type AnyContext = Context<'Contents'>
type AnyAction = (context: AnyContext, ...payload: never[]) => unknown

/**
 * Binds actions to the session in which they are called. Once that has ended, an action stops at its next use of the
 * context, so that it changes nothing any more, and its promise never settles.
 */
export function boundToSession<Actions extends object>(actions: Actions): Actions {
  const bound = Object.entries(actions as Record<string, AnyAction>).map(([name, act]) => [
    name,
    (context: AnyContext, ...payload: never[]) => {
      const { signal } = context.rootState.Authentication.session
      return heard(signal, async () => act(during(signal, context), ...payload))
    },
  ])
  return Object.fromEntries(bound) as Actions
}

/** For what can take long inside an action, such as a user's answer: rejects when the session ends before. */
export function inSession<Result>(
  { rootState }: { readonly rootState: RootState },
  promise: Promise<Result>,
): Promise<Result> {
  return whileWanted(rootState.Authentication.session.signal, promise)
}

/** Settles as `act` does, or never if the session ends before. */
function heard(signal: AbortSignal, act: () => Promise<unknown>): Promise<unknown> {
  return new Promise((resolve, reject) => {
    act().then(
      (result) => signal.aborted || resolve(result),
      (failure: Error) => signal.aborted || reject(failure),
    )
  })
}

/** The same context until `signal` aborts: then each use of it throws, and so does a `dispatch` that is under way. */
export function during(signal: AbortSignal, context: AnyContext): AnyContext {
  const current = () => {
    signal.throwIfAborted()
    return context
  }
  return {
    get state() {
      return current().state
    },
    get getters() {
      return current().getters
    },
    get rootState() {
      return current().rootState
    },
    get rootGetters() {
      return current().rootGetters
    },
    commit: (...change: unknown[]) => current().commit(...(change as Parameters<AnyContext['commit']>)),
    dispatch: (...wish: unknown[]) =>
      whileWanted(signal, current().dispatch(...(wish as Parameters<AnyContext['dispatch']>))),
  }
}
