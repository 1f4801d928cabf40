/** What every fragment needs of the disk. Thousands of times for a film, this is much cheaper than `node:fs/promises`. */
import * as fs from 'node:fs'
import { promisify } from 'node:util'

export const open = promisify(fs.open)
export const writev = promisify(fs.writev)
export const close = promisify(fs.close)
export const rename = promisify(fs.rename)
