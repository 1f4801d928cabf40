type Side = 'top' | 'bottom' | 'left' | 'right' | 'auto'

/** The side of the anchor, and where on that side: centred, or in line with its start or end. */
export type PopperPlacement = Side | `${Side}-start` | `${Side}-end`
