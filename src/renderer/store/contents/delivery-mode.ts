import type { Configuration } from '@/configuration'
import { DELIVERY_MODE } from '@/constants'

/** A digital copy is a download without end, unless the configuration says that the platform gives none. */
export function getDeliveryModeForDigitalCopy(config: Partial<Configuration> | undefined): DELIVERY_MODE {
  return config?.DOWNLOAD?.USE_TEMPORARY_DOWNLOAD_FOR_DIGITAL_COPY
    ? DELIVERY_MODE.DOWNLOAD
    : DELIVERY_MODE.PERMANENT_DOWNLOAD
}
