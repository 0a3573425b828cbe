/** The voice service's doors, and what plays their answers. */

export { base64ToBytes, bytesToBase64 } from '@corvane/core/base64'
export { ClipOrder } from '../conversation/answers/clipOrder'
export {
  ClipPlayer,
  clipFromBytes,
  speakWithSystem,
  type VoiceClip,
} from '../conversation/answers/clipPlayer'
export {
  PHONE_CONVERSATION,
  sceneDoor,
  sceneRequest,
  speakDoor,
  turnDoor,
  turnRequest,
} from '../conversation/answers/voiceDoors'
export {
  parseVoiceEvent,
  readVoiceStream,
  splitLines,
  type VoiceEvent,
} from '../conversation/answers/voiceEvents'
export { PHOTO_QUALITY, pickScenePhoto } from '../conversation/show/scenePhoto'
export {
  downscaleTarget,
  MAX_SCENE_B64,
  pickLanguage,
  SCENE_MAX_EDGE,
  sceneImageFit,
} from '../conversation/show/sceneRules'
export { useScene } from '../conversation/show/useScene'
export { recordingContentType, refusalMessage } from '../voice/voiceService'
