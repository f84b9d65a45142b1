import { IncomingMessage, MessageType } from '@hocuspocus/server'
import { nextTurn } from '../jobs/nextTurn'

/** How often to pass on where a person is writing. Nobody would notice more frequent updates. */
const PRESENCE_EVERY_MS = 50
/** With more phones than this in a note, updates are sent less often, because each goes to all other phones. */
const PHONES_AT_FULL_PACE = 10
/** Ten times what a person's name and caret position need. */
const MAX_PRESENCE_BYTES = 2048
/** A phone normally has only a few notes open. */
const MAX_NOTES = 50
const MAX_SIGN_INS_PER_SECOND = 25

export type PhoneFrames = ReturnType<typeof receivePhoneFrames>

/**
 * Checks and passes on what a phone sends over the WebSocket for open notes: who is using the phone, and where that
 * person is writing. Only the latest position is passed on, and not too often, so that no phone can overload the
 * server. A phone that sends text is disconnected, because text is sent in HTTP requests.
 */
export function receivePhoneFrames({
  handOn,
  turnAway,
  countPhones,
}: {
  handOn(frame: Uint8Array): void
  turnAway(): void
  /** How many phones have the note at this address open. */
  countPhones(address: string): number
}) {
  /** Caret positions that are still to be passed on, by the note's address. */
  const presence = new Map<string, Uint8Array>()
  const entered = new Set<string>()
  let passing: ReturnType<typeof setTimeout> | undefined
  let signIns: number[] = []
  let isOver = false

  function passPresence(): void {
    passing = undefined
    if (isOver) return
    for (const [address, frame] of presence) {
      if (!entered.has(address)) continue
      presence.delete(address)
      handOn(frame)
    }
  }

  function signInsOfLastSecond(): number {
    const now = performance.now()
    signIns = [...signIns.filter((time) => time > now - 1000), now]
    return signIns.length
  }

  function end(): void {
    isOver = true
    clearTimeout(passing)
  }

  return {
    receive(bytes: Uint8Array): void {
      if (isOver) return
      const frame = readFrame(bytes)
      const isPresence = frame?.type === MessageType.Awareness
      if (!frame || (!isPresence && signInsOfLastSecond() > MAX_SIGN_INS_PER_SECOND)) {
        end()
        turnAway()
        return
      }
      presence.delete(frame.address)
      if (!isPresence) handOn(bytes)
      else if (presence.size < MAX_NOTES && bytes.length <= MAX_PRESENCE_BYTES) {
        presence.set(frame.address, bytes)
        const slowdown = Math.max(1, countPhones(frame.address) / PHONES_AT_FULL_PACE)
        passing ??= setTimeout(() => nextTurn().then(passPresence), PRESENCE_EVERY_MS * slowdown)
      }
    },
    /** Call this once the phone has access to the note. Passes on the person's position if it arrived earlier. */
    enter(address: string): void {
      entered.add(address)
      passPresence()
    },
    leave(address: string): void {
      entered.delete(address)
    },
    end,
  }
}

/** Null for messages that our app never sends. */
function readFrame(bytes: Uint8Array): { address: string; type: MessageType } | null {
  try {
    const message = new IncomingMessage(bytes)
    const frame = { address: message.readVarString(), type: message.readVarUint() }
    if (frame.type === MessageType.CLOSE) return frame
    if (frame.type === MessageType.Auth) message.readVarUint()
    else if (frame.type !== MessageType.Awareness) return null
    // The access token or the position. Throws if it is incomplete.
    message.readVarUint8Array()
    return frame
  } catch {
    return null
  }
}
