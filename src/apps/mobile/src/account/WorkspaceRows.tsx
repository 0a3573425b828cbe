import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Icon } from '../controls/Icon'
import { Unfold } from '../controls/motion/Unfold'
import { useT } from '../languages/useT'
import { logFailure } from '../service/failure'
import { useSession } from '../session/sessionStore'
import { useTheme } from '../theme/useTheme'

/** The active workspace; a person with several opens their list here and moves to another one. */
export function WorkspaceRows() {
  const t = useT()
  const theme = useTheme()
  const { orgId, organizations, loadOrganizations, switchOrganization } = useSession()
  const [open, setOpen] = useState(false)
  const [switching, setSwitching] = useState(false)
  const active = organizations.find(({ id }) => id === orgId)
  const hasChoice = organizations.length > 1

  const switchTo = async (id: string) => {
    if (switching) return
    setSwitching(true)
    try {
      await switchOrganization(id)
      setOpen(false)
    } catch (failure) {
      logFailure('profile', failure)
      // The person may no longer belong to it.
      void loadOrganizations()
    }
    setSwitching(false)
  }

  const name = active?.name ?? t('profile.workspaceNone')
  const hint = t(hasChoice ? 'profile.workspacePick' : 'profile.workspaceOne')
  return (
    <>
      <ListItem
        title={t('profile.workspace')}
        subtitle={switching ? t('profile.workspaceSwitching') : `${name} · ${hint}`}
        leading="grid"
        tone={orgId ? 'pos' : 'neutral'}
        onPress={hasChoice ? () => setOpen(!open) : undefined}
      />
      <Unfold open={open && hasChoice}>
        <View style={styles.list}>
          {organizations.map((organization) => {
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
