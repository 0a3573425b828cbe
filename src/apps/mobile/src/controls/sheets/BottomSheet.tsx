import type { ComponentProps } from 'react'
import { ScrollView } from 'react-native'
import { Scrim } from './Scrim'
import { Sheet } from './Sheet'

interface BottomSheetProps extends ComponentProps<typeof Sheet> {
  /** Between the children; 10 unless given. */
  gap?: number
  /** What a screen reader calls the scrim. */
  closeLabel?: string
}

/** A sheet on its scrim, whose content scrolls when the window or the keyboard leaves it too little room. */
export function BottomSheet({ children, gap = 10, closeLabel, ...sheet }: BottomSheetProps) {
  return (
    <Scrim onPress={sheet.onClose} label={closeLabel}>
      <Sheet {...sheet}>
        {/* The scroll view reaches the sheet's edges, so that it cuts off no shadow or focus ring. */}
        <ScrollView
          keyboardShouldPersistTaps="handled"
          style={{ marginHorizontal: -18, marginTop: -4, marginBottom: -24 }}
          contentContainerStyle={{ paddingHorizontal: 18, paddingTop: 4, paddingBottom: 24, gap }}
        >
          {children}
        </ScrollView>
      </Sheet>
    </Scrim>
  )
}
