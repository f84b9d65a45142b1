import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

export type WhichDates = 'this' | 'all'

const ANSWERS = [
  { label: 'Only this event', answer: 'this' },
  { label: 'All events', answer: 'all' },
  { label: 'Cancel', answer: null },
] as const

export function askWhichDates(): Promise<WhichDates | null> {
  const menu = {
    title: 'This event repeats',
    options: ANSWERS.map(({ label }) => label),
    cancelButtonIndex: ANSWERS.findIndex(({ answer }) => answer === null),
  }
  return new Promise((resolve) => {
    showChoiceMenu(menu, (index = menu.cancelButtonIndex) =>
      resolve(ANSWERS[index]?.answer ?? null),
    )
  })
}
