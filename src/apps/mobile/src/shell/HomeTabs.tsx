import { Tabs } from 'expo-router/js-tabs'
import { View } from 'react-native'
// Also when the app opens on another tab: the open chat brings back the selected machine and the phone's model.
import '../chat/chatStore'
import { ApprovalsSync } from '../approvals/useApprovalsSync'
import { useLayout } from '../controls/frame/windowLayout'
import { CrashRecall } from '../crash/CrashRecall'
import { useTheme } from '../theme/useTheme'
import { BuddyTabBar } from './dock/BuddyTabBar'
import { ScreenFrame } from './ScreenFrame'

export { BuddyTabBar }

/** The tabs and the navigator's titles for them; the first one is where the app opens. */
const TABS = [
  { name: 'index', title: 'Chat' },
  { name: 'space', title: 'Canvas' },
  { name: 'machines', title: 'Machines' },
  { name: 'runs', title: 'Runs' },
  { name: 'tasks', title: 'Tasks' },
  { name: 'buddy', title: 'Pet' },
  { name: 'zavivedod', title: 'ZavivEdod' },
  { name: 'board', title: 'Board' },
]

const FULL_WIDTH = new Set(['space', 'board'])

/** The tabs with their dock or rail, and what works beside them. */
export default function HomeTabs() {
  const theme = useTheme()
  const { rail } = useLayout()
  return (
    <View style={{ flex: 1 }}>
      <CrashRecall />
      <ApprovalsSync />
      <Tabs
        // Back from a tab leads to the one before it, also when the switcher opened it.
        backBehavior="history"
        tabBar={({ state, navigation }) => <BuddyTabBar state={state} navigation={navigation} />}
        screenOptions={{
          headerShown: false,
          sceneStyle: { backgroundColor: theme.bg },
          tabBarPosition: rail ? 'left' : 'bottom',
        }}
        screenLayout={({ children, route }) => (
          <ScreenFrame railInsets full={FULL_WIDTH.has(route.name)}>
            {children}
          </ScreenFrame>
        )}
      >
        {TABS.map(({ name, title }) => (
          <Tabs.Screen key={name} name={name} options={{ title }} />
        ))}
      </Tabs>
    </View>
  )
}
