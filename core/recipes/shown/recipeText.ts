import { collapseWhitespace } from '../../ids/textFolding'
import { secondsWording } from '../../wording/durationWording'
import type { StepTextPart } from '../amounts/stepTextParts'
import { longestTime } from '../amounts/stepTimes'
import type { IngredientRow } from './ingredientRows'

/** "2 onions, chopped" */
export const ingredientText = ({
  amount,
  name,
  preparation,
}: Pick<IngredientRow, 'amount' | 'name' | 'preparation'>) =>
  collapseWhitespace(`${amount} ${name}${preparation ?? ''}`)

export const stepText = (parts: readonly StepTextPart[]) =>
  collapseWhitespace(parts.map(({ text }) => text).join(''))

/** Adds the time of a step if its text doesn't mention it: "Simmer gently. (20 min)" */
export function withStepTime(text: string, seconds: number | null | undefined): string {
  return seconds && longestTime(text) !== seconds ? `${text} (${secondsWording(seconds)})` : text
}
