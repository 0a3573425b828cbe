import { FACES, type FaceName, type FaceStyle, glyph, speakingGlyph } from '../../faces'
import { BOKO_VAR } from '../../mark'
import { getAvatar, getAvatarColor } from '../avatars'
import type { Elements } from './elements'

/** What moves within a face. */
export interface Pose {
  shut: boolean
  /** The mouth's frame; -1 while silent. */
  mouth: number
  /** The face's own frame; -1 when it has none. */
  roll: number
}

/** Draws faces, and writes to the page only what differs from the last one. */
export class Painter {
  private drawn = ''
  private skin = ''

  constructor(
    private readonly elements: Elements,
    private readonly look: FaceStyle,
    private readonly wearsAvatar: boolean,
  ) {}

  /** Answers whether it is another face than before. */
  paint(name: FaceName, { shut, mouth, roll }: Pose): boolean {
    const { cube, face, sign } = this.elements
    const { skin: ownSkin, arm, zzz, badge } = FACES[name]
    const frame = Math.max(0, roll)
    const avatar = name === 'calm' && this.wearsAvatar ? getAvatar() : null

    let text = glyph(name, shut, this.look, frame)
    if (avatar) text = shut && avatar.blinks ? avatar.shut : avatar.open
    if (mouth >= 0 && text.length >= 3) text = speakingGlyph(name, shut, mouth, this.look, frame)
    if (text !== this.drawn) face.textContent = text
    this.drawn = text

    const skin = ownSkin ?? avatar?.skin ?? (this.wearsAvatar ? getAvatarColor() : null) ?? ''
    // An empty value removes the property.
    if (skin !== this.skin) cube.style.setProperty(BOKO_VAR, skin)
    this.skin = skin

    if (cube.dataset.face === name) return false
    cube.dataset.face = name
    cube.toggleAttribute('data-arm', Boolean(arm))
    const signText = zzz ? 'z' : (badge ?? 'z')
    if (sign.textContent !== signText) sign.textContent = signText
    return true
  }
}
