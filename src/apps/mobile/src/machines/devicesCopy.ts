/** The texts of the devices screen, beside those of its model. It speaks English only. */
export const COPY = {
  title: 'Devices',
  subtitle: 'what runs for you, and where you are signed in',
  scan: 'Scan QR',
  signedOut:
    'Sign in to see your machines and the places this account is signed in. Nothing on this screen is guessed from the phone itself.',
  managed:
    'These machines are paired to you, but they are not fully yours: a work or client machine, or one paired in another of your spaces. Each card says which. Corvane does not route your personal conversations through them, and the person who administers such a machine still sees what runs on it.',

  pair: 'Pair new machine',
  pairHow:
    'The code is minted here and consumed on the machine: one line in its terminal, and it dials out to Corvane itself. There is nothing to type on this phone, because no door accepts a code typed here.',
  getLine: 'Get the install line',
  gettingLine: 'Getting a code…',
  noLine: 'The door minted a code but no install line. Try again in a moment.',
  code: 'One-time code',
  // Expects whole minutes: 9 gives "9 min". The short form needs no plural.
  minutes: (left: number) => `${left} min`,
  // Null and an empty name both read as the personal space, so the sentence is never left with a
  // gap.
  willJoin: (space: string | null) => `This machine will join ${space || 'your personal space'}.`,
  // The target lands inside the sentence, just before its full stop, so pass a bare phrase such as
  // "macOS or Linux" without punctuation of its own.
  runOn: (target: string) => `Run this on ${target}.`,
  copyLine: 'Copy the line',
  copyCode: 'Copy the code',
  // The argument is itself the printed word, so renaming either literal changes what the person
  // reads.
  copied: (what: 'line' | 'code') => `Copied the ${what}.`,
  refused: 'The clipboard refused. Long press the line above to select and copy it by hand.',
  codeLife:
    'The code dies in ten minutes and on first use. A machine that dialled in still waits for your yes on the Machines shelf: pairing and approving are two steps on purpose.',

  noPlatform: 'platform not reported',
  // Takes a finished phrase and not a timestamp: "2 minutes ago" gives "last seen 2 minutes ago".
  lastSeen: (when: string) => `last seen ${when}`,
  personalSpace: 'personal space',
  wake: 'Wake this machine',
  waking: 'Waking…',
  wakeSent: 'Magic packet sent. It usually reconnects within half a minute.',
  awake: 'It was already on the air.',
  approve: 'Approve',
  approving: 'Approving…',
  pendingHint:
    'This machine dialled in and is waiting for your yes. Until then the relay answers everything with 403.',
  revokedHint: 'You took access away from this machine. Approving lets it back in without pairing again.',
  // The reason ends the text and no full stop is added, so a reason that is a whole sentence
  // brings its own.
  noPresence: (why: string) => `The hub did not answer about presence: ${why}`,
  queued: 'waiting for this machine',
  nothingQueued:
    'Nothing is queued. Work left for a machine that is not on the air lands here and leaves the moment it comes back.',
  cancel: 'cancel',
  revoke: 'Revoke access',
  revoking: 'Revoking…',
  forget: 'Forget this machine',
  forgetting: 'Forgetting…',
  keep: 'Keep it',

  noSessions: 'Sign in on this phone and the places where you are signed in appear here.',
  signIn: 'Sign in',
  thisPhone: 'this phone',
  active: 'active',
  idle: 'idle',
  ownSession: 'This is the session this phone uses. Sign out from Profile instead of revoking it here.',
  signOut: 'Sign it out',
  signOutAsk: 'Sign this device out? It loses access to the account right away.',
  everywhere: 'Sign out everywhere',
  // Zero is falsy and turns into a word, which also keeps the noun singular: 0 gives "every other
  // place", 1 gives "1 other place" and 3 gives "3 other places". The number counts the other
  // places only, since the text promises that this phone stays signed in.
  everywhereAsk: (others: number) =>
    `Sign out ${others || 'every'} other ${others > 1 ? 'places' : 'place'}, the crv of your computers and other phones included? This phone stays signed in.`,
  signingOut: 'Signing out…',
  everywhereDone: 'Every other device is signed out. This phone stays signed in.',
}
