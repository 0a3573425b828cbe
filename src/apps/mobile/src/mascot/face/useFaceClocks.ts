import { blinkSchedule, eyesShutAt, untilLidChange } from '@corvane/mascot/blink'
import { FACES, type FaceName, frameAt, MOUTH_FRAME_MS, untilFrameChange } from '@corvane/mascot/faces'
import { useEffect, useState } from 'react'
import { followClock } from './followClock'
import { useCovered } from './useCovered'

const BLINKS = 240

const randomPlan = () => blinkSchedule(1 + Math.floor(Math.random() * 9999), BLINKS)

interface FaceMotion {
  face: FaceName
  blink: boolean
  speaking: boolean
  still: boolean
}

interface FaceMoment {
  /** The eyes are shut in a blink. */
  shut: boolean
  /** The frame of a face whose eyes turn. */
  frame: number
  /** The mouth of a speaking face. */
  mouth: number
}

/** What moves in a face: each clock sleeps until there is something new to see. */
export function useFaceClocks({ face, blink, speaking, still: isStill }: FaceMotion): FaceMoment {
  const isCovered = useCovered()
  const still = isStill || isCovered
  const [plan] = useState(randomPlan)
  const [shut, setShut] = useState(false)
  const [frame, setFrame] = useState(0)
  const [mouth, setMouth] = useState(0)

  useEffect(() => {
    if (still || !blink || !FACES[face].blinks) return setShut(false)
    return followClock(
      (elapsed) => eyesShutAt(plan, elapsed),
      (elapsed) => untilLidChange(plan, elapsed),
      setShut,
    )
  }, [plan, face, blink, still])

  useEffect(() => {
    if (still || !FACES[face].frames) return setFrame(0)
    return followClock(
      (elapsed) => frameAt(face, elapsed),
      (elapsed) => untilFrameChange(face, elapsed),
      setFrame,
    )
  }, [face, still])

  useEffect(() => {
    if (still || !speaking) return setMouth(0)
    return followClock(
      (elapsed) => Math.floor(elapsed / MOUTH_FRAME_MS),
      (elapsed) => MOUTH_FRAME_MS - (elapsed % MOUTH_FRAME_MS),
      setMouth,
    )
  }, [speaking, still])

  return { shut, frame, mouth }
}
