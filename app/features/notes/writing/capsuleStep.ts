/**
 * A capsule is a message that offers to add text from the note's source. It appears at most once
 * while the note is open, and never twice for the same offer.
 */
type CapsuleState = {
  phase: 'idle' | 'waiting' | 'shown' | 'leaving' | 'done'
  openedAt: number
  /** The note's bar shows work in progress where the capsule would be. */
  isWorking: boolean
  /** The capsule stays hidden until this time, so that it doesn't appear right after the message that work is done. */
  blockedUntil: number
  /** When the capsule appeared or started to disappear. */
  since: number
}

export type CapsuleEvent = { now: number } & (
  | { type: 'offer'; hasOffer: boolean }
  | { type: 'working'; isWorking: boolean }
  | { type: 'dismiss' | 'tick' }
)

export const CAPSULE_TIMING = {
  delayMs: 600,
  showMs: 4000,
  /** A dot on the AI button replaces the capsule, and pulses for this long. */
  ringMs: 600,
  afterWorkMs: 1400,
}

export function initialCapsuleState(openedAt: number): CapsuleState {
  return { phase: 'idle', openedAt, isWorking: false, blockedUntil: 0, since: 0 }
}

export function capsuleStep(state: CapsuleState, event: CapsuleEvent): CapsuleState {
  return settled(changed(state, event), event.now)
}

function changed(state: CapsuleState, event: CapsuleEvent): CapsuleState {
  const { phase } = state
  const leaving: CapsuleState = { ...state, phase: 'leaving', since: event.now }
  switch (event.type) {
    case 'offer':
      if (phase !== 'idle' && phase !== 'waiting') return state
      return { ...state, phase: event.hasOffer ? 'waiting' : 'idle' }
    case 'working': {
      const { isWorking } = event
      if (phase === 'shown' && isWorking) return { ...leaving, isWorking }
      const hasEnded = state.isWorking && !isWorking
      const quietUntil = hasEnded ? event.now + CAPSULE_TIMING.afterWorkMs : 0
      return { ...state, isWorking, blockedUntil: Math.max(state.blockedUntil, quietUntil) }
    }
    case 'dismiss':
      if (phase === 'waiting') return { ...state, phase: 'done' }
      return phase === 'shown' ? leaving : state
    case 'tick':
      return state
  }
}

/** Applies every transition that is due by now. Even if the capsule is late, it is shown for its full time. */
function settled(state: CapsuleState, now: number): CapsuleState {
  const wake = nextCapsuleWake(state)
  if (wake === null || now < wake) return state
  if (state.phase === 'waiting') return settled({ ...state, phase: 'shown', since: now }, now)
  const phase = state.phase === 'shown' ? 'leaving' : 'done'
  return settled({ ...state, phase, since: wake }, now)
}

/** When the next transition is due. Null if there is none. */
export function nextCapsuleWake({ phase, since, ...state }: CapsuleState): number | null {
  if (phase === 'shown') return since + CAPSULE_TIMING.showMs
  if (phase === 'leaving') return since + CAPSULE_TIMING.ringMs
  if (phase !== 'waiting' || state.isWorking) return null
  return Math.max(state.openedAt + CAPSULE_TIMING.delayMs, state.blockedUntil)
}
