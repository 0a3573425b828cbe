// Everything of the mascot under one import, for web pages. The phone app imports single modules, never this one.

export {
  BLINK_GAP_MAX,
  BLINK_GAP_MIN,
  BLINK_MS,
  blinkSchedule,
  DOUBLE_CHANCE,
  DOUBLE_GAP,
  eyesShutAt,
  schedulePeriod,
  untilLidChange,
} from './blink'
export { BOKO_CUBE, DUSK, SKIN_MIX, skinHex, yellowHex } from './cube'
export {
  FACE_ALIAS,
  FACE_NAMES,
  FACES,
  frameAt,
  glyph,
  isTransient,
  MOUTH_FRAME_MS,
  MOUTH_FRAMES,
  speakingGlyph,
  THINK_FRAMES,
  toFace,
  untilFrameChange,
} from './faces'
export {
  BOKO_EASE,
  BOKO_SIZE,
  BOKO_TOKENS,
  BOKO_VAR,
  bokoMarkDataUri,
  bokoMarkSvg,
  DISPLAY_MARK,
  MARK,
} from './mark'
export {
  AVATAR_COLOR_KEY,
  AVATAR_COLORS,
  AVATAR_FACES,
  AVATAR_KEY,
  AVATARS,
  avatarSkin,
  getAvatar,
  getAvatarColor,
  initAvatarFromPage,
  normalizeAvatar,
  normalizeAvatarColor,
  onAvatarChange,
  resetAvatarForTests,
  setAvatar,
  setAvatarColor,
} from './page/avatars'
export { BUBBLE_GAP, BUBBLE_PAD, placeBubble } from './page/bubble'
export { attachBoko, createBoko } from './page/createBoko'
export {
  DREAM_AFTER,
  DREAM_FRAME_MS,
  DREAM_GAP_MAX,
  DREAM_GAP_MIN,
  DREAM_LIFE,
  DREAMS,
  dreamAt,
  dreamFrame,
  initialDreams,
  pickDream,
  tickDreams,
  untilDreamChange,
} from './page/dreams'
export { EARLY_LIMIT, earlyCube } from './page/earlyCube'
export { BOKO, BOKO_HOST_ID, cornerPoint, instance, mount } from './page/embed'
export { armAngle, FACE_TRAVEL, faceOffset, GAZE_RADIUS, gazeToward, TILT_MAX, tiltFor } from './page/gaze'
export {
  bokoGuardDataUri,
  bokoGuardSvg,
  GUARD_CAP,
  GUARD_CAP_RISE,
  GUARD_COLORS,
  GUARD_MUSTACHE,
} from './page/guard'
export {
  initialMood,
  moodFace,
  nudge as moodNudge,
  SLEEP_AFTER,
  setFace as moodSetFace,
  TALK_LINGER,
  tick as moodTick,
  wake as moodWake,
} from './page/mood'
export { BOKO_CSS, BOKO_STYLE_ID, ensureStyles } from './page/styles'
export { liveCount } from './page/view/pump'
export {
  PET_GAP_MS,
  PET_HEART_LIFE_MS,
  PET_HEARTS,
  PET_LOVE_MS,
  PET_STEPS,
  PET_TICKLE_AT,
  petHearts,
  petProgress,
  petStep,
  strokeAlive,
  stroking,
} from './pet'
export {
  bellAt,
  createRinger,
  RING_BEATS,
  RING_BELL_MS,
  RING_HZ,
  RING_INSIDE_MS,
  RING_PERIOD_MS,
  RING_QUIET_MS,
  RING_TRILL_HZ,
  ringPhase,
} from './ring'
