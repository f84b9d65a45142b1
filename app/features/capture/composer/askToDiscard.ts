import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

const QUESTION = {
  title: 'Discard this note?',
  options: ['Discard', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

/** Asks for confirmation, because a discarded note can't be restored. */
export function askToDiscard(discard: () => void): void {
  showChoiceMenu(QUESTION, (answer) => {
    if (answer === 0) discard()
  })
}
