let players = 0

/** Of the video element: the engine finds it by its id. */
export const nextPlayerId = () => `zelplayerui_${players++}`
