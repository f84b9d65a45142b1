import type { StepLine } from './recordContents'

/** Creates a step that has only text. */
export function textOnlyStep(text: string): StepLine {
  return { id: null, text, evidence: null, ingredientUses: null, equipmentIds: [], video: null }
}
