import { collapseWhitespace } from '../../ids/textFolding'
import type { StepTextPart } from '../amounts/stepTextParts'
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
