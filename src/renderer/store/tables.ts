/**
 * The store's types. `Modules` names each module's state and members; the modules themselves and everybody who
 * dispatches, commits or reads take their signatures from it. A new member is a line in its module's `members.ts`.
 */
import type { Store } from 'vuex'
import type { AuthenticationMembers, AuthenticationState } from './authentication/members'
import type { ContentsMembers, ContentsState } from './contents/members'
import type { HistoryMembers, HistoryState } from './history/members'
import type { NotificationsMembers, NotificationsState } from './notifications/members'
import type { ParametersMembers, ParametersState } from './parameters/members'

export interface Modules {
  Authentication: AuthenticationMembers & { state: AuthenticationState }
  Contents: ContentsMembers & { state: ContentsState }
  Parameters: ParametersMembers & { state: ParametersState }
  Notifications: NotificationsMembers & { state: NotificationsState }
  History: HistoryMembers & { state: HistoryState }
}
export type ModuleName = keyof Modules

export type RootState = { [Name in ModuleName]: Modules[Name]['state'] }

/** Actions and mutations are functions of their payload, getters are values. */
type Kind = 'actions' | 'mutations' | 'getters'
type Payload<Member> = Member extends (...payload: infer Values) => unknown ? Values : never
type Result<Member> = Member extends (...payload: never) => infer Value ? Awaited<Value> : never

type Named<Name extends ModuleName, Of extends Kind> = {
  [Member in keyof Modules[Name][Of] & string as `${Name}/${Member}`]: Modules[Name][Of][Member]
}
type Joined<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never
/** The members of every module by their full names, such as "Contents/download". */
type All<Of extends Kind> = Joined<{ [Name in ModuleName]: Named<Name, Of> }[ModuleName]>

/** Names another module's member from inside an action. */
type FromRoot = { root: true }

/** What an action receives: its own module's members by their bare names, all others by their full names. */
export interface Context<Name extends ModuleName> {
  readonly state: Modules[Name]['state']
  readonly getters: Readonly<Modules[Name]['getters']>
  readonly rootState: RootState
  readonly rootGetters: Readonly<All<'getters'>>
  commit<Member extends keyof Modules[Name]['mutations']>(
    name: Member,
    ...payload: Payload<Modules[Name]['mutations'][Member]>
  ): void
  commit<Member extends keyof All<'mutations'>>(
    name: Member,
    payload: Payload<All<'mutations'>[Member]>[0],
    from: FromRoot,
  ): void
  dispatch<Member extends keyof Modules[Name]['actions']>(
    name: Member,
    ...payload: Payload<Modules[Name]['actions'][Member]>
  ): Promise<Result<Modules[Name]['actions'][Member]>>
  dispatch<Member extends keyof All<'actions'>>(
    name: Member,
    payload: Payload<All<'actions'>[Member]>[0],
    from: FromRoot,
  ): Promise<Result<All<'actions'>[Member]>>
}

/** The actions of a module that one file implements: those that `Member` names, or all. */
export type ActionsOf<
  Name extends ModuleName,
  Member extends keyof Modules[Name]['actions'] = keyof Modules[Name]['actions'],
> = {
  [Each in Member]: (
    context: Context<Name>,
    ...payload: Payload<Modules[Name]['actions'][Each]>
  ) => Result<Modules[Name]['actions'][Each]> | Promise<Result<Modules[Name]['actions'][Each]>>
}

export type MutationsOf<
  Name extends ModuleName,
  Member extends keyof Modules[Name]['mutations'] = keyof Modules[Name]['mutations'],
> = {
  [Each in Member]: (
    state: Modules[Name]['state'],
    ...payload: Payload<Modules[Name]['mutations'][Each]>
  ) => void
}

export type GettersOf<
  Name extends ModuleName,
  Member extends keyof Modules[Name]['getters'] = keyof Modules[Name]['getters'],
> = {
  [Each in Member]: (
    state: Modules[Name]['state'],
    getters: Readonly<Modules[Name]['getters']>,
  ) => Modules[Name]['getters'][Each]
}

/** A whole module: it offers exactly what its table says. */
export interface ModuleOf<Name extends ModuleName> {
  namespaced: true
  state: Modules[Name]['state']
  getters: GettersOf<Name>
  mutations: MutationsOf<Name>
  actions: ActionsOf<Name>
}

/** The window's store, seen from outside its modules. */
export interface WindowStore extends Omit<Store<RootState>, 'dispatch' | 'commit' | 'getters'> {
  /** Resolves when the stored preferences are in the state, which has the defaults until then. Never rejects. */
  readonly restored: Promise<void>
  readonly getters: Readonly<All<'getters'>>
  dispatch<Name extends keyof All<'actions'>>(
    name: Name,
    ...payload: Payload<All<'actions'>[Name]>
  ): Promise<Result<All<'actions'>[Name]>>
  commit<Name extends keyof All<'mutations'>>(name: Name, ...payload: Payload<All<'mutations'>[Name]>): void
}
