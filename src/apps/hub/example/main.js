import { readFile } from 'node:fs/promises'
import { addUp } from './till/bill.js'
import { receipt } from './print/receipt.js'

async function readOrders(file) {
  return JSON.parse(await readFile(file, 'utf8'))
}

/** Печатает чеки всех столов за день. */
async function printDay(file) {
  for (const order of await readOrders(file)) {
    console.log(`${receipt(order.table, addUp(order), order.language)}\n`)
  }
}

await printDay(process.argv[2] ?? 'orders/friday.json')
