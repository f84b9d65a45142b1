import { repeatWording } from '@fendles/app/parts/tasks/day/repeatPresets'
import { mentionsRepeat } from '@fendles/core/tasks/repeatPhrase'

/** Without a repeat, the chip offers one, and says so if the text sounds as if the task had one. */
export function repeatChipLabel(repeat: string | null, text: string): string {
  return repeatWording(repeat) ?? (mentionsRepeat(text) ? 'Only once' : 'Repeat')
}
