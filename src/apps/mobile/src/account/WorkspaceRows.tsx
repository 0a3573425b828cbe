/*
 * Shows the active workspace and, when there are several, an unfolding list to switch between
 * them. The organizations and the active id live in the session store; this component holds only
 * whether the list is open, switching or read. It asks for the list once on mount. A switch goes
 * through the store, and a failed one loads the list again.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Icon } from '../controls/Icon'
import { Unfold } from '../controls/motion/Unfold'
import { defineCopy } from '../languages/defineCopy'
import { useT } from '../languages/useT'
import { logFailure } from '../service/failure'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'

const useCopy = defineCopy({
  en: { failed: 'could not load · tap to try again' },
  ru: { failed: 'не удалось загрузить · нажми, чтобы повторить' },
})

/** The active workspace; a person with several opens their list here and moves to another one. */
export function WorkspaceRows() {
  const t = useT()
  const theme = useTheme()
  const { orgId, organizations, loadOrganizations, switchOrganization } = useSession()
  const [open, setOpen] = useState(false)
  const [switching, setSwitching] = useState(false)
  const active = organizations.find(({ id }) => id === orgId)
  const hasChoice = organizations.length > 1
  const copy = useCopy()
  /** Whether the list came; null until it is known. A list that is held already stays. */
  const [isRead, setRead] = useState<boolean | null>(null)
  // A held list counts as read even while it is being reloaded, so the name does not give way to
  // dots or the failure text.
  const isUnread = organizations.length === 0 && !isRead

  const load = () => {
    setRead(null)
    // The loader's own answer becomes isRead, and a rejection counts as false, which offers the
    // retry.
    loadOrganizations().then(setRead, () => setRead(false))
  }
  const loadFirst = useEffectEvent(load)
  // The effect event keeps load out of the dependencies, so the request goes out on mount and not
  // on every render.
  useEffect(() => loadFirst(), [])

  const switchTo = async (id: string) => {
    if (switching) return
    setSwitching(true)
    try {
      await switchOrganization(id)
      // The list closes only after a successful switch; after a failure it stays open for another
      // choice.
      setOpen(false)
    } catch (failure) {
      logFailure('profile', failure)
      // The person may no longer belong to it.
      load()
    }
    setSwitching(false)
  }

  const name = active?.name ?? t('profile.workspaceNone')
  const hint = t(hasChoice ? 'profile.workspacePick' : 'profile.workspaceOne')
  // Dots stand for a first load still under way (null), the failure text for one that ended
  // without a list (false).
  const state = isUnread ? (isRead === null ? '…' : copy.failed) : `${name} · ${hint}`
  return (
    <>
      <ListItem
        title={t('profile.workspace')}
        subtitle={switching ? t('profile.workspaceSwitching') : state}
        leading="grid"
        tone={orgId ? 'pos' : 'neutral'}
        onPress={hasChoice ? () => setOpen(!open) : isUnread && isRead !== null ? load : undefined}
      />
      <Unfold open={open && hasChoice}>
        <View style={styles.list}>
          {organizations.map((organization) => {
            // Comparing by reference works because active was found in this same array; with no
            // active workspace no row is marked.
            const isActive = organization === active
            return (
              <ListItem
                key={organization.id}
                title={organization.name}
                leading="form"
                trailing={isActive ? <Icon name="check" color={theme.pos} /> : null}
                tone={isActive ? 'pos' : 'neutral'}
                onPress={isActive ? undefined : () => switchTo(organization.id)}
              />
            )
          })}
        </View>
      </Unfold>
    </>
  )
}

const styles = StyleSheet.create({
  list: { gap: 10, paddingTop: 10, paddingLeft: 16 },
})
