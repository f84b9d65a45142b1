import type { StepLine } from './recordContents'

export function textOnlyStep(text: string): StepLine {
  return { id: null, text, evidence: null, ingredientUses: null, equipmentIds: [], video: null }
}
