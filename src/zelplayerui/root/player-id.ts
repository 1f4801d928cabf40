let players = 0

/** An id for the video element, by which the engine finds it. */
export const nextPlayerId = () => `zelplayerui_${players++}`
