import { requireOptionalNativeModule } from 'expo'

export interface RecordingEnd {
  uri: string
  name: string
  mime: string
  size: number
  /** There when the recording failed. */
  error?: unknown
}

interface ScreenRecorder {
  /** The system may ask the person first. */
  startRecording(): Promise<void>
  /** The file then arrives with "recordingFinished". */
  stopRecording(): void
  cancelRecording(): Promise<void>
  addListener(event: 'recordingFinished', listener: (end: RecordingEnd) => void): { remove(): void }
}

/** Null in a build without the native module, and in a browser. */
export const screenRecorder = requireOptionalNativeModule<ScreenRecorder>('BokoFeedback')
