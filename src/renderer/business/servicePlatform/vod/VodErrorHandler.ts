import type { Configuration } from '@/configuration'
import { i18n } from '@/i18n'
import { http, type HttpRequest } from '@/renderer/business/http/HttpClient'
import type { HttpFailure, HttpResponse } from '@/renderer/business/http/HttpFailure'
import { Events } from '@/renderer/events'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { VodError } from '@/renderer/model/error/VodError'
import { bus } from '@/renderer/utils/bus'
import { escapeMarkup } from '@/renderer/utils/markup'
import { toPlatformError } from './platform-errors'

/**
 * Watches the answers of the platform, whichever part of the window has asked: turns its refusals into the
 * application's errors, and any answer that announces maintenance into a `MaintenanceError`. Shows the user those
 * refusals that any request can meet, if he has asked for this one.
 */
export class VodErrorHandler {
  private readonly baseUrls: readonly string[]
  private readonly maintenanceHeader: string
  private readonly maintenanceValues: string[]

  /** `services` are addresses of the platform besides that of the content service. */
  constructor(
    { URL, MAINTENANCE_HEADER = '', MAINTENANCE_HEADER_VALUE = [] }: NonNullable<Configuration['VYK']>,
    services: readonly (string | undefined)[] = [],
  ) {
    this.baseUrls = [URL, ...services].flatMap((url) => url || [])
    this.maintenanceHeader = MAINTENANCE_HEADER.toLowerCase()
    this.maintenanceValues = MAINTENANCE_HEADER_VALUE.map((value) => value.toLowerCase())
    http.intercept({
      onResponse: (response) => this.checkMaintenance(response),
      onFailure: (failure, request) => this.toError(failure, request),
    })
  }

  private toError(failure: HttpFailure, { isAskedFor }: HttpRequest): Error {
    const { url, response } = failure
    // The callers of season addresses want the plain failure.
    if (!response || !this.watches(url) || url.includes('seasons')) return failure
    const error = this.maintenanceIn(response) ?? toPlatformError(failure)
    if (error instanceof VodError && error.isCommon && isAskedFor) show(error)
    return error
  }

  private checkMaintenance(response: HttpResponse): void {
    const maintenance = this.watches(response.url) && this.maintenanceIn(response)
    if (maintenance) throw maintenance
  }

  private maintenanceIn(response: HttpResponse): MaintenanceError | undefined {
    const announced = response.headers[this.maintenanceHeader]?.toLowerCase()
    if (!announced || !this.maintenanceValues.includes(announced)) return undefined
    return new MaintenanceError({ response, message: `VYK is on maintenance (${response.url})` })
  }

  private watches(url: string): boolean {
    return this.baseUrls.some((base) => url.includes(base))
  }
}

/** Escapes the code, which comes from the platform: the message is shown as markup. */
function show({ details: { code = '' } }: VodError): void {
  const suffix = code ? ` ( code : ${escapeMarkup(code)} )` : ''
  bus.$emit(Events.ERROR, { msg: i18n.t('INTERNAL_ERROR') + suffix, errorCode: code })
}
