export type MediaKind = 'audio' | 'video'

const KINDS: readonly MediaKind[] = ['audio', 'video']

/**
 * One sender of each kind on a connection. Both are there from the first offer on, so that the camera comes and
 * goes by replacing a track, without a new negotiation.
 */
export class PeerSenders {
  /** An offer or an answer has fixed the media sections. */
  private settled = false
  private readonly wanted = new Map<MediaKind, MediaStreamTrack | null>()
  private readonly senders = new Map<MediaKind, RTCRtpSender>()

  constructor(private readonly connection: RTCPeerConnection) {}

  has(kind: MediaKind): boolean {
    return this.senders.has(kind)
  }

  async set(kind: MediaKind, track: MediaStreamTrack | null): Promise<void> {
    const sender = this.senders.get(kind)
    if (!sender && track && this.settled) throw new Error(`no ${kind} section`)
    this.wanted.set(kind, track)
    await sender?.replaceTrack(track)
  }

  async forOffer(): Promise<void> {
    for (const kind of KINDS) {
      if (this.has(kind)) continue
      await this.adopt(kind, this.connection.addTransceiver(kind, { direction: 'sendrecv' }).sender)
    }
    this.settled = true
  }

  async forAnswer(): Promise<void> {
    for (const transceiver of this.connection.getTransceivers()) {
      const kind = KINDS.find((one) => one === transceiver.receiver.track?.kind)
      if (transceiver.mid === null || !kind || this.has(kind)) continue
      transceiver.direction = 'sendrecv'
      await this.adopt(kind, transceiver.sender)
    }
    this.settled = true
  }

  async adopt(kind: MediaKind, sender: RTCRtpSender): Promise<void> {
    this.senders.set(kind, sender)
    const track = this.wanted.get(kind)
    if (track) await sender.replaceTrack(track)
  }
}
