import { CameraView } from 'expo-camera'
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { onAppReturn } from '../activity'
import { permissionDoors } from '../permissions'
import { useCameraStart } from './useCameraStart'

/** Null until known; "absent" where this device cannot read codes at all. */
export type CameraAccess = 'granted' | 'askable' | 'denied' | 'absent' | null

async function accessBy(step: 'read' | 'ask'): Promise<CameraAccess> {
  const answer = await permissionDoors.camera?.[step]()
  return answer?.granted ? 'granted' : answer?.canAskAgain ? 'askable' : 'denied'
}

/** Whether the camera may be used, followed as the person comes back from the settings, and the request for it. */
export function useCameraAccess(): [CameraAccess, () => Promise<void>] {
  const [access, setAccess] = useState<CameraAccess>(null)
  useEffect(() => {
    const read = () => void accessBy('read').then(setAccess)
    read()
    return onAppReturn(read)
  }, [])
  return [access, () => accessBy('ask').then(setAccess)]
}

export interface QrCameraProps {
  onText: (text: string) => void
  /** The camera did not start: the device has none, or another app holds it. */
  onFailure: () => void
}

/** The live picture of the back camera; tells the text of every QR code that it sees, again and again. */
export function QrCamera({ onText, onFailure }: QrCameraProps) {
  const started = useCameraStart(onFailure)
  return (
    <CameraView
      facing="back"
      barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
      onBarcodeScanned={({ data }) => onText(data ?? '')}
      onCameraReady={started}
      onMountError={() => onFailure()}
      style={StyleSheet.absoluteFill}
    />
  )
}
