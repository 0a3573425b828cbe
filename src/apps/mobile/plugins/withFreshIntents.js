// @ts-check
const { withMainActivity } = require('expo/config-plugins')

const CREATE = '\n    super.onCreate(null)\n  }\n'

/**
 * Android gives a window that it rebuilds, or opens again from the list of recent apps, the intent which once began its
 * task. Its link was followed and its text saved long ago, maybe by another person. A new intent that comes before the
 * app's JavaScript runs is read from the window too; a shared text reaches it as the link that `expo-sharing` makes.
 * @param {string} shareLink
 */
const freshIntents = (shareLink) => `
    if (savedInstanceState != null || intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }
    super.onCreate(null)
  }

  override fun onNewIntent(intent: Intent) {
    super.onNewIntent(intent)
    setIntent(
      if (intent.action == Intent.ACTION_SEND) Intent(Intent.ACTION_VIEW, Uri.parse("${shareLink}")) else intent
    )
  }
`

const IMPORT = '\nimport android.os.Build\n'

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withMainActivity(config, (mod) => {
    const { contents } = mod.modResults
    if (contents.includes('onNewIntent')) return mod
    if (!contents.includes(CREATE) || !contents.includes(IMPORT)) {
      throw new Error('MainActivity.kt has no place for its intents')
    }
    mod.modResults.contents = contents
      .replace(IMPORT, `\nimport android.content.Intent\nimport android.net.Uri${IMPORT}`)
      .replace(CREATE, freshIntents(`${config.scheme}://expo-sharing`))
    return mod
  })
