/*
 * Shows the shared canvas as a tab behind the consent door. The key remounts the frame, with its
 * page and load state, when the owner scope's id changes.
 */
import { ConsentDoor } from '../../consent/ConsentDoor'
import { Screen } from '../../controls/frame/Screen'
import { useT } from '../../languages/useT'
import { useOwnerScope } from '../../session/ownerScope'
import { SharedCanvasFrame } from './SharedCanvasFrame'

export function CanvasTab() {
  const t = useT()
  const scope = useOwnerScope()
  return (
    <Screen kind="tab">
      <ConsentDoor surface={t('nav.sharedCanvas')} at="/space">
        <SharedCanvasFrame key={scope.id} />
      </ConsentDoor>
    </Screen>
  )
}
