import type { Area } from '../../area'

/** Plays the download host, for a phone build whose download host leads here. */
export function updates() {
  return {
    open: {
      'GET /mobile/latest.json': ({ headers }) =>
        Response.json({
          android: {
            versionCode: 2,
            version: '0.2.0',
            url: `https://${headers.get('host')}/mobile/corvane.apk`,
            notes: 'Pretended by the local hub: there is nothing to download.',
          },
        }),
    },
  } satisfies Area
}
