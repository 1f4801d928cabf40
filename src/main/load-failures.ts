/** A load that the page itself or the window's end cut short is no failure. */
export const wasOvertaken = (error: unknown) =>
  (error as { code?: unknown } | undefined)?.code === 'ERR_ABORTED'
