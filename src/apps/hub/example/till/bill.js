import { priceOf } from './menu.js'

/** Одна строка счёта: что, сколько и на какую сумму. */
function lineOf([item, count], hour) {
  return { item, count, sum: count * priceOf(item, hour) }
}

/** Складывает заказ стола. Час нужен из-за вечерних цен. */
export function addUp(order) {
  const lines = Object.entries(order.items).map((entry) => lineOf(entry, order.hour))
  return { lines, total: lines.reduce((sum, line) => sum + line.sum, 0) }
}
