/** A verdict card of the demo: the tax rate that run 1282 waits for. */
export const DEMO_VERDICT_DETAIL = {
  taskId: '1282',
  type: 'fill',
  counter: { index: 1, total: 6 },
  priority: 'high',
  title: 'Confirm the VAT rate for eu-de',
  explanation: 'BOKO filled in the missing tax rate. Nothing is charged until you confirm it.',
  evidence: [
    { label: 'Suggested rate', value: '19 %' },
    { label: 'Found in', value: 'last 40 invoices to Germany' },
    { label: 'Without a rate', value: '3 quotes wait', tone: 'warn' },
  ],
  approveLabel: 'Confirm 19 %',
  rejectLabel: 'Leave it open',
} as const
