import { MENU } from '../till/menu.js'

const WORDS = {
  en: { table: 'Table', total: 'Total', thanks: 'Thank you, come again!' },
  ru: { table: 'Стол', total: 'Итого', thanks: 'Спасибо, заходите ещё!' },
}
const WIDTH = 34

function money(cents) {
  return (cents / 100).toFixed(2)
}

/** Puts the sum at the right edge. */
function row(left, cents) {
  const sum = money(cents)
  return left.padEnd(WIDTH - sum.length) + sum
}

/** The receipt of one table, in the language its guests speak. */
export function receipt(table, bill, language) {
  const words = WORDS[language]
  const rows = bill.lines.map(({ item, count, sum }) => row(`${count} × ${MENU[item][language]}`, sum))
  const rule = '-'.repeat(WIDTH)
  return [`${words.table} ${table}`, rule, ...rows, rule, row(words.total, bill.total), words.thanks].join('\n')
}
