import { pigments } from '../pigments'
import type { Theme } from './theme'

const marks = new Map(Object.values(pigments).map(({ fill, mark }) => [fill, mark]))

/** A fendle's colour as the small square before a name. In the dark most need a lighter one. */
export function fendleMark({ mode }: Pick<Theme, 'mode'>, colour: string): string {
  return (mode === 'dark' && marks.get(colour)) || colour
}
