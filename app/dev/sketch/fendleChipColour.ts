import { at } from '@fendles/core/values/at'

/** Picks a fendle's colour by its id, so that it is the same on every device. */
export function fendleChipColour(id: string | number, palette: readonly string[]): string {
  const number = typeof id === 'number' ? id : hashOf(id)
  return at(palette, ((number % palette.length) + palette.length) % palette.length)
}

function hashOf(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index++) {
    hash = (hash * 31 + text.charCodeAt(index)) % 2 ** 32
  }
  return hash
}
