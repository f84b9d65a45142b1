import { expect, test } from 'vitest'
import { maskText, unmaskText } from './maskedText'

test('text can only be read with its key', () => {
  const masked = maskText('Rent: 900 €', 'Hello')
  expect(atob(masked)).not.toContain('900')
  expect(unmaskText(masked, 'Hello')).toBe('Rent: 900 €')
  expect(unmaskText(masked, 'Hell')).toBe(null)
})
