import { Redirect, useRouter } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Button } from '../controls/Button'
import { useLang } from '../languages/language'
import { useTheme } from '../theme/useTheme'
import { pageLink } from './pageLink'

const COPY = {
  en: {
    title: 'Nothing here',
    note: 'This link is old or points to the wrong place.',
    home: 'Go home',
  },
  ru: {
    title: 'Здесь ничего нет',
    note: 'Ссылка устарела или ведёт не туда.',
    home: 'На главную',
  },
}

/** Shown for a path that no screen serves. */
export function NotFoundScreen() {
  const theme = useTheme()
  const copy = COPY[useLang()]
  const router = useRouter()
  const [link] = useState(pageLink)
  if (link) return <Redirect href={link} />
  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <Text role="heading" style={[styles.title, { color: theme.ink, fontFamily: theme.type.weight.bold }]}>
        {copy.title}
      </Text>
      <Text style={[styles.note, { color: theme.ink3, fontFamily: theme.type.family.sans }]}>
        {copy.note}
      </Text>
      <Button variant="primary" label={copy.home} onPress={() => router.replace('/')} />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, gap: 12 },
  title: { fontSize: 22 },
  note: { fontSize: 14, lineHeight: 20 },
})
