import { CameraView, useCameraPermissions } from 'expo-camera'
import { useEffect, useEffectEvent } from 'react'
import { StyleSheet } from 'react-native'
import { onAppReturn } from '../activity'

/** Null until known; "absent" where this device cannot read codes at all. */
export type CameraAccess = 'granted' | 'askable' | 'denied' | 'absent' | null

/** Whether the camera may be used, followed as the person comes back from the settings, and the request for it. */
export function useCameraAccess(): [CameraAccess, () => Promise<void>] {
  const [permission, request, read] = useCameraPermissions()
  const readAgain = useEffectEvent(() => void read())
  useEffect(() => onAppReturn(() => readAgain()), [])
  const access =
    permission && (permission.granted ? 'granted' : permission.canAskAgain ? 'askable' : 'denied')
  return [access, async () => void (await request())]
}

export interface QrCameraProps {
  onText: (text: string) => void
  /** The camera did not start: the device has none, or another app holds it. */
  onFailure: () => void
}

/** The live picture of the back camera; tells the text of every QR code that it sees, again and again. */
export function QrCamera({ onText, onFailure }: QrCameraProps) {
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ data }) => onText(data ?? '')}
      onMountError={() => onFailure()}
      style={StyleSheet.absoluteFill}
    />
  )
}
