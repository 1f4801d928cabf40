/**
 * Version of the stand-in for Widevine. Licences stored by another major version cannot be read: raise it only
 * when their form changes, for every owner then needs the operator to play again.
 */
export const DECRYPTION_MODULE_VERSION = '1.0.0'
