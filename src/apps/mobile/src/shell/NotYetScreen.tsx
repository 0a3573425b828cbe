import { useRouter, useSegments } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { AppBar } from '../controls/AppBar'
import { useLang } from '../languages/language'
import { type StringKey, t } from '../languages/strings'
import { useTheme } from '../theme/useTheme'
import { TABS } from './RootStack'

const COPY = { en: 'This place is not here yet.', ru: 'Этого раздела пока нет.' }

/** Stands in a place whose own screen does not exist yet. */
export function NotYetScreen({ name }: { name: StringKey | { en: string; ru: string } }) {
  const theme = useTheme()
  const lang = useLang()
  const router = useRouter()
  const isTab = useSegments()[0] === TABS
  const leave = () => (router.canGoBack() ? router.back() : router.replace('/'))
  const title = typeof name === 'string' ? t(name, lang) : name[lang]
  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar title={title} onBack={isTab ? undefined : leave} />
      <Text style={[styles.text, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
        {COPY[lang]}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  text: { paddingHorizontal: 18, paddingTop: 6, fontSize: 14, lineHeight: 20 },
})
