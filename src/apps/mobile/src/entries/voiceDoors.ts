/** The voice service's doors, and what plays their answers. */

export { base64ToBytes, bytesToBase64 } from '@corvane/core/base64'
export { ClipOrder } from '../voice/answers/clipOrder'
export {
  ClipPlayer,
  clipFromBytes,
  speakWithSystem,
  type VoiceClip,
} from '../voice/answers/clipPlayer'
export {
  PHONE_CONVERSATION,
  sceneDoor,
  sceneRequest,
  speakDoor,
  turnDoor,
  turnRequest,
} from '../voice/answers/voiceDoors'
export {
  parseVoiceEvent,
  readVoiceStream,
  splitLines,
  type VoiceEvent,
} from '../voice/answers/voiceEvents'
export { PHOTO_QUALITY, pickScenePhoto } from '../voice/show/scenePhoto'
export {
  downscaleTarget,
  MAX_SCENE_B64,
  pickLanguage,
  SCENE_MAX_EDGE,
  sceneImageFit,
} from '../voice/show/sceneRules'
export { useScene } from '../voice/show/useScene'
export { recordingContentType, refusalMessage } from '../voice/voiceService'
