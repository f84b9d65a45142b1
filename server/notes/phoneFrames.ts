import { IncomingMessage, MessageType } from '@hocuspocus/server'
import { nextTurn } from '../jobs/nextTurn'

/** Of where a person writes, nobody would see more than this. */
const PRESENCE_EVERY_MS = 50
/** For each further ten phones in a note, all wait as long again: what one says goes to all others. */
const PHONES_AT_FULL_PACE = 10
/** A name and a place need a tenth of that. */
const MAX_PRESENCE_BYTES = 2048
/** A phone has a handful of notes open. */
const MAX_NOTES = 50
const MAX_SIGN_INS_PER_SECOND = 25

export type PhoneFrames = ReturnType<typeof receivePhoneFrames>

/**
 * Takes what one phone sends over the socket of open notes: who it is, and where its person writes.
 * Of the latter only the newest goes on, and only now and then, so that no phone can keep the server
 * busy. One that sends anything else is turned away: words come by requests.
 */
export function receivePhoneFrames({
  handOn,
  turnAway,
  countPhones,
}: {
  handOn(frame: Uint8Array): void
  turnAway(): void
  /** How many have the note at this address open. */
  countPhones(address: string): number
}) {
  /** By the address of each note. */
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
        const pace = Math.max(1, countPhones(frame.address) / PHONES_AT_FULL_PACE)
        passing ??= setTimeout(() => nextTurn().then(passPresence), PRESENCE_EVERY_MS * pace)
      }
    },
    /** Presence is sent right behind the sign-in, and waits until the phone was let into the note. */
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

/** Null for what no phone of ours sends. */
function readFrame(bytes: Uint8Array): { address: string; type: MessageType } | null {
  try {
    const message = new IncomingMessage(bytes)
    const frame = { address: message.readVarString(), type: message.readVarUint() }
    if (frame.type === MessageType.CLOSE) return frame
    if (frame.type === MessageType.Auth) message.readVarUint()
    else if (frame.type !== MessageType.Awareness) return null
    // The token, or where the person writes. Cut off, it would throw here.
    message.readVarUint8Array()
    return frame
  } catch {
    return null
  }
}
