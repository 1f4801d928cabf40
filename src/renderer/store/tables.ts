/**
 * The store's types. Each module says in one table what it offers; the module itself and everybody who dispatches,
 * commits or reads by a full name take their signatures from it.
 */
import type { ActionContext, Store } from 'vuex'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { AuthenticationMembers, AuthenticationState } from './authentication/Authentication'
import type { ContentsMembers } from './contents/Contents'

export interface RootState {
  Authentication: AuthenticationState
  Contents: ContentStore
}

/** Actions and mutations as functions of their payload, getters as their values. */
export interface Members {
  actions: object
  mutations: object
  getters: object
}

type Payload<Member> = Member extends (...payload: infer Values) => unknown ? Values : never
type Result<Member> = Member extends (...payload: never) => infer Value ? Awaited<Value> : never

/** A module that offers exactly these members. */
export interface ModuleOf<Offered extends Members, State> {
  namespaced: true
  state: State
  actions: {
    [Name in keyof Offered['actions']]: (
      context: ActionContext<State, RootState>,
      ...payload: Payload<Offered['actions'][Name]>
    ) => Result<Offered['actions'][Name]> | Promise<Result<Offered['actions'][Name]>>
  }
  mutations: {
    [Name in keyof Offered['mutations']]: (
      state: State,
      ...payload: Payload<Offered['mutations'][Name]>
    ) => void
  }
  getters: { [Name in keyof Offered['getters']]: (state: State) => Offered['getters'][Name] }
}

type Named<Module extends string, Table> = {
  [Name in keyof Table & string as `${Module}/${Name}`]: Table[Name]
}
type All<Kind extends keyof Members> = Named<'Authentication', AuthenticationMembers[Kind]> &
  Named<'Contents', ContentsMembers[Kind]>

/** The window's store, seen from outside its modules. */
export interface WindowStore extends Omit<Store<RootState>, 'dispatch' | 'commit' | 'getters'> {
  readonly getters: Readonly<All<'getters'>>
  dispatch<Name extends keyof All<'actions'>>(
    name: Name,
    ...payload: Payload<All<'actions'>[Name]>
  ): Promise<Result<All<'actions'>[Name]>>
  commit<Name extends keyof All<'mutations'>>(name: Name, ...payload: Payload<All<'mutations'>[Name]>): void
}
