import { isCallUnderWay } from '../calls/callState'
import { useCall } from '../calls/callStore'

/** Runs the listener when a call is accepted or placed. Gives the function that ends this. */
export const onCallBegin = (listener: () => void): (() => void) =>
  useCall.subscribe(({ call }, before) => {
    if (isCallUnderWay(call.phase) && !isCallUnderWay(before.call.phase)) listener()
  })
