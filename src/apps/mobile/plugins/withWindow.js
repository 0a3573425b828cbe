// @ts-check
// What the app's window does and the app configuration has no setting for.
const { withMainActivity } = require('expo/config-plugins')

const IMPORTS = `
import android.content.Intent
import android.content.res.Configuration
import android.graphics.Color
import android.net.Uri
import androidx.core.view.WindowCompat
`

/**
 * Android gives a window that it rebuilds, or opens again from the list of recent apps, the intent which once began its
 * task. Its link was followed and its text saved long ago, maybe by another person. So an intent lasts until the window
 * is left. One that comes before the app's JavaScript runs is read from the window; a shared text is there the link that
 * `expo-sharing` makes of it.
 */
const BEFORE_CREATE = `
    if (savedInstanceState != null || intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0) {
      intent = Intent(Intent.ACTION_MAIN)
    }`

/** @param {string} shareLink */
const intents = (shareLink) => `
  override fun onNewIntent(intent: Intent) {
    super.onNewIntent(intent)
    setIntent(
      if (intent.action == Intent.ACTION_SEND) Intent(Intent.ACTION_VIEW, Uri.parse("${shareLink}")) else intent
    )
  }

  override fun onStop() {
    super.onStop()
    intent = Intent(Intent.ACTION_MAIN)
  }
`

/**
 * The bar with Android's own buttons is made for the phone's light or dark mode when the window opens. It has to follow
 * the app's, which may be the other. `newConfig` names the phone's mode: when the phone is turned, it would bring that
 * back. Up to Android 9 the bar has a colour, and before Android 8 its buttons are always white.
 */
const BAR = `
  override fun onConfigurationChanged(newConfig: Configuration) {
    super.onConfigurationChanged(newConfig)
    val isLight = resources.configuration.uiMode and Configuration.UI_MODE_NIGHT_MASK != Configuration.UI_MODE_NIGHT_YES
    WindowCompat.getInsetsController(window, window.decorView).isAppearanceLightNavigationBars = isLight
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.Q) {
      val isWhite = isLight && Build.VERSION.SDK_INT >= Build.VERSION_CODES.O
      window.navigationBarColor = if (isWhite) Color.WHITE else Color.BLACK
    }
  }
`

const PACKAGE = /^package .+\n/
const CREATE = '\n    super.onCreate(null)\n  }\n'

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withMainActivity(config, (mod) => {
    const { contents } = mod.modResults
    if (contents.includes(BAR)) return mod
    if (!PACKAGE.test(contents) || !contents.includes(CREATE))
      throw new Error('MainActivity.kt has another shape')
    mod.modResults.contents = contents
      .replace(PACKAGE, (line) => line + IMPORTS)
      .replace(CREATE, BEFORE_CREATE + CREATE + intents(`${config.scheme}://expo-sharing`) + BAR)
    return mod
  })
