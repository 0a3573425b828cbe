const SCP_FORM = /^[^/@]+@([^:/]+):(.+)$/

/** A git remote address as host and path in lower case, however it was written; empty for no address. */
export function normaliseUpstream(address?: string | null): string {
  const given = address?.trim() ?? ''
  const place = SCP_FORM.test(given)
    ? given.replace(SCP_FORM, '$1/$2')
    : given
        .replace(/^[a-z][a-z\d+.-]*:\/\//i, '')
        .replace(/^[^/@]+@/, '')
        .replace(/^([^/:]+):\d+(?=\/|$)/, '$1')
  return place
    .replace(/\/+/g, '/')
    .replace(/\/$/, '')
    .replace(/\.git$/i, '')
    .toLowerCase()
}

/** Whether two addresses name one repository. Two missing ones do not. */
export function sameUpstream(a?: string | null, b?: string | null): boolean {
  const key = normaliseUpstream(a)
  return key !== '' && key === normaliseUpstream(b)
}
