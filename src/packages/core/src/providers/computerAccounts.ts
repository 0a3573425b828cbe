// The accounts of the AI command-line tools on a computer, as its companion keeps them.

import type { Transport } from '../bridge'
import { encoded } from '../http'
import type { Fields } from '../json'
import { companion } from '../machines/companion'
import { block, field, oneOf, or, type Read, record, rows, text } from '../read'

/**
 * The readers below take their providers from this list: a row with another one, such as 'cursor',
 * is dropped from accounts and suggestions alike.
 */
export const ACCOUNT_PROVIDERS = ['claude', 'codex', 'gemini', 'grok'] as const

/** Tells the companion that the person confirmed putting bought access on the computer. */
export const PUSH_BOUGHT_CONFIRM = 'push-bought-access'

/** Access to a model that the person bought from a seller. */
export interface BoughtAccessOffer extends Fields {
  /** Requests a minute. */
  rpm?: number
  auth?: string
}

const provider = oneOf(...ACCOUNT_PROVIDERS)

/**
 * Rows that do not fit are left out one by one, without failing the list, and those that stay keep
 * members not named here, such as `plan`. A reply that is not JSON gives two empty lists.
 */
export const readAccounts = block({
  accounts: rows(record({ id: text, provider }, { keepRest: true })),
  suggestions: rows(record({ provider }, { keepRest: true })),
})
export type ComputerAccountList = Read<typeof readAccounts>

/**
 * A missing or unknown status counts as 'login_started', so an account is not taken for saved
 * unless the companion says so.
 */
const added = block({ id: or(text, ''), status: or(oneOf('saved', 'login_started'), 'login_started') })
const bought = block({ host: or(text, '') })
/**
 * 'unknown' also stands for a reply that could not be read; it does not mean that no reset was
 * spent.
 */
const resetOutcome = field(
  'outcome',
  or(oneOf('reset', 'nothingToReset', 'noCredit', 'alreadyRedeemed', 'unknown'), 'unknown'),
)

/**
 * `ask` brings back the reply for a reader; the functions that use `tell` resolve to nothing.
 */
export const listAccounts = async (base: string, token: string, transport?: Transport) =>
  readAccounts(await companion(base, token, transport).ask('GET', '/companion/accounts'))

/** Unless the account is "saved" at once, a sign-in has begun on the computer. */
export const addAccount = async (base: string, token: string, account: object, transport?: Transport) =>
  added(await companion(base, token, transport).ask('POST', '/companion/accounts', { body: account }))

/**
 * The id is escaped, so `a/b` stays one segment: `/companion/accounts/a%2Fb/login`.
 */
export const retryAccountLogin = (base: string, token: string, id: string, transport?: Transport) =>
  companion(base, token, transport).tell('POST', encoded`/companion/accounts/${id}/login`)

export const removeAccount = (base: string, token: string, id: string, transport?: Transport) =>
  companion(base, token, transport).tell('DELETE', encoded`/companion/accounts/${id}`)

export const activateAccount = (base: string, token: string, id: string, transport?: Transport) =>
  companion(base, token, transport).tell('POST', encoded`/companion/accounts/${id}/activate`)

/**
 * Null and a missing egress both send `{ inherit: true }`; an empty object is sent as it stands.
 */
export const setAccountEgress = (
  base: string,
  token: string,
  id: string,
  egress?: object | null,
  transport?: Transport,
) =>
  companion(base, token, transport).tell('PUT', encoded`/companion/accounts/${id}/egress`, {
    body: egress ?? { inherit: true },
  })

export async function chooseBoughtOnMachine(
  base: string,
  token: string,
  offer: BoughtAccessOffer,
  { confirmed }: { confirmed?: boolean } = {},
  transport?: Transport,
) {
  // The defaults follow the spread, so a member that is there but undefined is filled in as well:
  // an empty offer goes out with `rpm: 0` and `auth: ''`. Without confirmation the header is left
  // out.
  const answer = await companion(base, token, transport).ask('POST', '/companion/accounts/bought', {
    body: { ...offer, rpm: offer.rpm ?? 0, auth: offer.auth ?? '' },
    headers: confirmed ? { 'X-QV-Confirm': PUSH_BOUGHT_CONFIRM } : {},
  })
  return bought(answer)
}

export const releaseBoughtOnMachine = (base: string, token: string, transport?: Transport) =>
  companion(base, token, transport).tell('DELETE', '/companion/accounts/bought/active')

/** Spends one reset of the Codex quota. */
export async function consumeCodexReset(base: string, token: string, request: object, transport?: Transport) {
  // `confirmed` comes last and overrides the request, even `confirmed: false`. Calling this
  // function is the confirmation, so the person has to be asked before.
  const body = { ...request, confirmed: true }
  return resetOutcome(
    await companion(base, token, transport).ask('POST', '/companion/quota/codex/reset', { body }),
  )
}
