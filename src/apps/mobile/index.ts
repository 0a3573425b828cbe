// First, since the other modules may need it as they load.
import './src/platform/olderBrowsers'
// The router reads the page's address as it starts.
import './src/shell/pageLink'
import 'expo-router/entry'
// The router asks the layouts first of all what lies beneath a screen. They come with the start bundle, so that
// it has the answer at once also where the screens themselves are loaded one by one.
import './routes/_layout'
import './routes/(tabs)/_layout'
import './routes/talk/_layout'
// Android may start this bundle for a notification alone, and then draws no screen.
import './src/notify/inBackground'
