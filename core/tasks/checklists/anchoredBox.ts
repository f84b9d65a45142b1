import { type BlockAnchor, resolveBlockAnchor } from '../blockAnchor'
import { type Box, checklistBoxBefore } from './boxLine'

/** The box right before the anchored words, where they stand in the text now. */
export function anchoredBox(text: string, anchor: BlockAnchor): Box | null {
  const { state, start } = resolveBlockAnchor(text, anchor)
  return state === 'drifted' ? null : checklistBoxBefore(text, start)
}
