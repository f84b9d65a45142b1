import type { AiTransformAction } from '@fendles/core/wire/aiTransform'
import {
  ChecklistIcon,
  type Glyph,
  KeyPointsIcon,
  ListViewIcon,
  ProofreadIcon,
  RewriteIcon,
  SummaryIcon,
} from '@fendles/design/glyphs/icons'

export const AI_PRIMARY_TOOLS = ['proofread', 'rewrite'] as const
/** In pairs that are always shown next to each other. */
export const AI_GRID_TOOLS = [
  ['summary', 'key_points'],
  ['list', 'todos'],
] as const

export const AI_TOOL_GLYPH: Record<AiTransformAction, Glyph> = {
  proofread: ProofreadIcon,
  rewrite: RewriteIcon,
  summary: SummaryIcon,
  key_points: KeyPointsIcon,
  list: ListViewIcon,
  todos: ChecklistIcon,
}
