import type { Reminder } from '@corvane/core/time'

/** An armed reminder of the normal level. */
export const reminderAt = (id: string, fireAt: number, more: Partial<Reminder> = {}): Reminder => ({
  id,
  fireAt,
  status: 'armed',
  deliveredAs: 'normal',
  offsetMin: null,
  anchorAt: null,
  title: 'Tea',
  body: '',
  href: '',
  ...more,
})
