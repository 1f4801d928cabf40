/** What the back end and the fragment server, a process of its own, tell each other. */
import type { Status } from '../constants'

/** The first message to the server. */
export interface ServerStart {
  cmd: 'init'
  /** First segment of every path. */
  routeName: string
  port: number
  /** The only origin whose pages may read. */
  pageOrigin: string
}

/** Questions of the server. They wait for their answer as long as a fragment takes. */
export interface Questions {
  /** Where a download lies. */
  get_info: { args: { manifest: string }; result: DownloadPlace }
  /** The text of the manifest that the player gets. */
  get_manifest: { args: { manifest: string }; result: string }
  /** Answered once nothing writes the file any more. */
  is_downloading: { args: { manifest: string; file: string }; result: undefined }
  /** Answered once the file, wanted before all others, is there. */
  perform_seek: { args: { manifest: string; file: string }; result: undefined }
}
export type QuestionName = keyof Questions

export interface DownloadPlace {
  /** The folder that holds the download's own folder. */
  folder: string
  status: Status
  /** File name of the manifest. */
  manifest: string
  /** Paths in the download's own folder. */
  fragments: string[]
}

export type Question = {
  [Name in QuestionName]: { cmd: Name; requestId: string; args: Questions[Name]['args'] }
}[QuestionName]

export type ServerMessage =
  | { cmd: 'log'; log: string }
  | { cmd: 'listening_port'; port: number }
  | Question
  /** The player has gone elsewhere: nobody waits for the answer to this question any more. */
  | { cmd: 'withdraw'; requestId: string }

export type Answer = { requestId: string } & ({ status: 'OK'; result?: unknown } | { error: string })
