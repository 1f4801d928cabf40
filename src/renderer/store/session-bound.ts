import { whileWanted } from '@/renderer/utils/given-up'
import type { Context, RootState } from './tables'

type AnyContext = Context<'Contents'>
type AnyAction = (context: AnyContext, ...payload: never[]) => unknown

/**
 * An action belongs to the session in which it was begun. Once that has ended it can change nothing any more, and goes no
 * further than to its next step; who has begun it hears nothing of it.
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

/** What the promise gives, as long as the action's session lasts. For what can take any time, such as a user's answer. */
export function inSession<Result>(
  { rootState }: { readonly rootState: RootState },
  promise: Promise<Result>,
): Promise<Result> {
  return whileWanted(rootState.Authentication.session.signal, promise)
}

/** The outcome, unless the session ends before it. */
function heard(signal: AbortSignal, act: () => Promise<unknown>): Promise<unknown> {
  return new Promise((resolve, reject) => {
    act().then(
      (result) => signal.aborted || resolve(result),
      (failure: Error) => signal.aborted || reject(failure),
    )
  })
}

function during(signal: AbortSignal, context: AnyContext): AnyContext {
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
