/** The player's version, apart from the application's. */
const VERSION = '3.3.0'

export const zelplayeruiVersion = () => VERSION
