const plain = (email: string | null | undefined) => (email ?? '').trim().toLowerCase()

/** Whether two e-mails name one account; a missing one names none. */
export function sameAccount(a: string | null | undefined, b: string | null | undefined): boolean {
  return plain(a) !== '' && plain(a) === plain(b)
}
