import { pigments } from '../pigments'
import type { Theme } from './theme'

const marks = new Map(Object.values(pigments).map(({ fill, mark }) => [fill, mark]))

/**
 * The colour of a fendle's small marks, such as the square before its name. Standard colours are lighter in dark mode.
 */
export function fendleMark({ mode }: Pick<Theme, 'mode'>, colour: string): string {
  return (mode === 'dark' && marks.get(colour)) || colour
}
