import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

export type OccurrenceScope = 'this' | 'all'

const ANSWERS = [
  { label: 'Only this event', answer: 'this' },
  { label: 'All events', answer: 'all' },
  { label: 'Cancel', answer: null },
] as const

export function askWhichOccurrences(message?: string): Promise<OccurrenceScope | null> {
  const menu = {
    title: 'This event repeats',
    message,
    options: ANSWERS.map(({ label }) => label),
    cancelButtonIndex: ANSWERS.findIndex(({ answer }) => answer === null),
  }
  return new Promise((resolve) => {
    showChoiceMenu(menu, (index = menu.cancelButtonIndex) =>
      resolve(ANSWERS[index]?.answer ?? null),
    )
  })
}
