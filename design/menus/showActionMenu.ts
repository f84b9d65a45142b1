import type { ChoiceMenu } from './choiceMenu'
import { showChoiceMenu } from './showChoiceMenu'

type MenuAction = { label: string; isDestructive?: boolean; run(): unknown }

export function showActionMenu(
  actions: readonly MenuAction[],
  wording?: Pick<ChoiceMenu, 'title' | 'message'>,
): void {
  const menu = {
    ...wording,
    options: [...actions.map(({ label }) => label), 'Cancel'],
    destructiveButtonIndex: actions.findIndex(({ isDestructive }) => isDestructive),
    cancelButtonIndex: actions.length,
  }
  showChoiceMenu(menu, (index = actions.length) => void actions[index]?.run())
}
