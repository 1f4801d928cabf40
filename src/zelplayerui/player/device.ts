/** A phone or tablet of the kind that lets no page change its volume. No feature of the browser tells it from others. */
export const isIos = (): boolean => /iPad|iPhone|iPod/.test(navigator.platform)

/** Such a tablet when it passes itself off as a computer. */
export const isTouchMac = (): boolean => navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1
