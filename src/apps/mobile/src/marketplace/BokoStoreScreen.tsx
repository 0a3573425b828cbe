/*
 * Puts a button to the local models above the store and passes the store's frame to `ConsentDoor`
 * as its child, together with a name and a path for this place. The bottom inset pads the store's
 * part, not the whole screen.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { ConsentDoor } from '../consent/ConsentDoor'
import { Button } from '../controls/Button'
import { useInsets } from '../controls/frame/insets'
import { Screen } from '../controls/frame/Screen'
import { useT } from '../languages/useT'
import { StoreFrame } from './StoreFrame'

export function BokoStoreScreen() {
  const t = useT()
  const paddingBottom = useInsets().bottom
  return (
    <Screen title="BokoStore">
      <Button
        variant="ghost"
        icon="generic"
        label={t('bokostore.phoneModels')}
        onPress={() => router.push('/local-models')}
      />
      <View style={{ flex: 1, paddingBottom }}>
        <ConsentDoor surface="BokoStore" at="/bokostore">
          <StoreFrame />
        </ConsentDoor>
      </View>
    </Screen>
  )
}
