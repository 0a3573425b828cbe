/*
 * Prints a receipt for each order in the file named on the command line, or in Friday's when none
 * is.
 */
import { readOrders } from './orders/read.js'
import { receipt } from './print/receipt.js'
import { addUp } from './till/bill.js'

/** Печатает чеки всех столов за день. */
async function printDay(file) {
  for (const order of await readOrders(file)) {
    console.log(`${receipt(order.table, addUp(order), order.language)}\n`)
  }
}

await printDay(process.argv[2] ?? 'orders/friday.json')
