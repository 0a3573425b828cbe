import { readFile } from 'node:fs/promises'

/** The orders of a day, one for each table. */
export async function readOrders(file) {
  return JSON.parse(await readFile(file, 'utf8'))
}
