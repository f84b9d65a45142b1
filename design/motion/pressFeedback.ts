export type PressTarget = 'row' | 'tile' | 'chip' | 'glyph'

export type PressFeedback = {
  /** Rows only dim; everything else shrinks too. */
  kind: 'dim' | 'scale'
  scale: number
  opacity: number
  inDurationMs: number
  release:
    | { kind: 'spring'; damping: number; stiffness: number; mass: number }
    | { kind: 'timing'; durationMs: number }
}

const fullPress: Record<PressTarget, { scale: number; opacity: number }> = {
  row: { scale: 1, opacity: 0.6 },
  tile: { scale: 0.98, opacity: 0.92 },
  chip: { scale: 0.96, opacity: 0.85 },
  glyph: { scale: 0.9, opacity: 0.7 },
}

/** How a pressed target answers the finger. */
export function pressFeedbackFor(target: PressTarget, reduced: boolean): PressFeedback {
  const kind = target === 'row' ? 'dim' : 'scale'
  if (reduced)
    return {
      kind,
      scale: 1,
      opacity: 0.7,
      inDurationMs: 0,
      release: { kind: 'timing', durationMs: 0 },
    }
  return {
    kind,
    ...fullPress[target],
    inDurationMs: 80,
    release: { kind: 'spring', damping: 22, stiffness: 320, mass: 1 },
  }
}
