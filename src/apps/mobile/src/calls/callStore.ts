import { create } from 'zustand'
import { BLANK_CALL, type CallState } from './callState'

interface CallStore {
  call: CallState
  /** The stream addresses of the two cameras. */
  localVideo: string | null
  remoteVideo: string | null
}

/** What the call screens read. Only the controller writes it. */
export const useCall = create<CallStore>()(() => ({ call: BLANK_CALL, localVideo: null, remoteVideo: null }))
