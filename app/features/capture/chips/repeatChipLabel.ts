import { taskRepeatWording } from '@fendles/app/parts/tasks/day/repeatPresets'

/** Without a repeat, the chip offers one, and says so if the text sounds as if the task had one. */
export function repeatChipLabel(repeat: string | null, saysRepeat: boolean): string {
  return taskRepeatWording(repeat) ?? (saysRepeat ? 'Only once' : 'Repeat')
}
