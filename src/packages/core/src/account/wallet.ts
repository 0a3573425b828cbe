/*
 * Sends wallet requests through one cookie peer and formats cent amounts for display. Amounts go
 * out as given, so callers convert to cents before they ask for a top-up or a crypto payment.
 */
import { asSent, field, fields, maybe, rows } from '../read'
import { UnreadableAnswer } from '../refusal'
import { cookiePeer } from './cookiePeer'

/** The person's wallet. Amounts are whole cents. */
export function walletClient(base = '') {
  const service = cookiePeer('wallet', base)
  return {
    get: () => service.json('GET', '/api/wallet'),
    setFundingSource: (fundingSource: string) =>
      service.json('PATCH', '/api/wallet', {
        body: { fundingSource },
        read: field('account', maybe(asSent<unknown>)),
      }),
    entries: (limit = 25) =>
      service.json('GET', '/api/wallet/entries', { query: { limit }, read: field('entries', rows(fields)) }),
    topup: (amountCents: number) => service.json('POST', '/api/wallet/topup', { body: { amountCents } }),
    cryptoIntent: (amountCents: number) =>
      service.json('POST', '/api/wallet/crypto/intent', { body: { amountCents } }),
    /** What the service says with a 409 is a result too. */
    cryptoConfirm: (paymentId: string, txHash: string) =>
      service.json('POST', '/api/wallet/crypto/confirm', {
        body: { paymentId, txHash },
        on: {
          // Only an undefined json throws here; a JSON null is still handed back as the result.
          409: (answer) => {
            if (answer.json === undefined) throw new UnreadableAnswer(answer)
            return answer.json
          },
        },
      }),
  }
}

/**
 * The sign stands before the currency: -1234 gives "-$12.34", and with "EUR" it gives "-EUR
 * 12.34". The amount is divided by 100 whatever the currency.
 */
export function formatCents(cents: number, currency = 'USD'): string {
  return `${cents < 0 ? '-' : ''}${currency === 'USD' ? '$' : `${currency} `}${(Math.abs(cents) / 100).toFixed(2)}`
}
