/** As much of a shell's id as tells it from its neighbours. */
export const shortSid = (sid: string): string => sid.slice(0, 8)

/** Names a shell in a question or a sheet about it. */
export const shellLine = (workspace: string, { cmd, sid }: { cmd: string; sid: string }): string =>
  `${workspace} · ${cmd} · ${shortSid(sid)}`
