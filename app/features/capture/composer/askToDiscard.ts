import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

const QUESTION = {
  title: 'Discard this note?',
  options: ['Discard', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

/** Nothing brings discarded words back. */
export function askToDiscard(discard: () => void): void {
  showChoiceMenu(QUESTION, (answer) => {
    if (answer === 0) discard()
  })
}
