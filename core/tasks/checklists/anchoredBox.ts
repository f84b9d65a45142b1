import { type BlockAnchor, resolveBlockAnchor } from '../blockAnchor'
import { type Box, checklistBoxBefore } from './boxLine'

/** The checkbox right before the anchored words, at their current place in the text. */
export function anchoredBox(text: string, anchor: BlockAnchor): Box | null {
  const { state, start } = resolveBlockAnchor(text, anchor)
  return state === 'drifted' ? null : checklistBoxBefore(text, start)
}
