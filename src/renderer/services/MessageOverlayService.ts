import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import { showOnDemand } from './on-demand'
import { Withdrawable } from './Withdrawable'

export const MessageType = {
  Error: 'ERROR',
  Warning: 'WARNING',
  Info: 'INFO',
  Success: 'SUCCESS',
} as const
export type MessageType = (typeof MessageType)[keyof typeof MessageType]

export interface MessageOptions {
  content?: string
  /** `content` is markup of the string table. Values from outside must have gone through `escapeMarkup`. */
  html?: boolean
  /** An error's kind for the statistics, such as the platform's code; "Error" without it. */
  errorType?: string | number
  /**
   * The message is about the film that plays, or answers what the user has just pressed: it comes over the film. All
   * others wait until he has left it.
   */
  overFilm?: boolean
}

const messages = new Withdrawable()
/** The open errors of `alertOnce`, by their text. */
const errors = new Map<string, Promise<void>>()

/**
 * Shows messages that the user only has to acknowledge. Once he has closed the message, the callback is called and the
 * promise resolves. Neither happens for a message that is withdrawn.
 */
export class MessageOverlayService {
  private static readonly instance: MessageOverlayService = new MessageOverlayService()

  static getInstance(): MessageOverlayService {
    return MessageOverlayService.instance
  }

  constructor() {
    if (MessageOverlayService.instance) {
      throw new Error('The MessageOverlayService is a singleton class and cannot be created!')
    }
  }

  alert(options: MessageOptions, cb?: () => void): Promise<void> {
    report(options.errorType || 'Error', options.content)
    return show(MessageType.Error, options, cb)
  }

  /** Like `alert`, unless the same text is open already: an outage, or a refusal, can meet many requests at once. */
  alertOnce(options: MessageOptions & { content: string }): Promise<void> {
    const { content } = options
    const closed = errors.get(content) ?? this.alert(options).finally(() => errors.delete(content))
    errors.set(content, closed)
    return closed
  }

  warn(options: MessageOptions, cb?: () => void): Promise<void> {
    report('Warning', options.content)
    return show(MessageType.Warning, options, cb)
  }

  success(options: MessageOptions, cb?: () => void): Promise<void> {
    return show(MessageType.Success, options, cb)
  }

  withdrawAll(): void {
    errors.clear()
    messages.withdrawAll()
  }
}

function report(kind: string | number, content?: string): void {
  if (content) bus.$emit(Events.EXCEPTION_DISPLAYED, kind, content)
}

function show(
  type: MessageType,
  { content, html, overFilm }: MessageOptions,
  cb?: () => void,
): Promise<void> {
  return new Promise((resolve) => {
    const withdraw = messages.show(() => {
      const message = showOnDemand<{ open(): void }>('MessageOverlay', {
        type,
        content,
        html,
        cb() {
          withdraw()
          cb?.()
          resolve()
        },
      })
      message.exposed.open()
      return message
    }, overFilm)
  })
}
