import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { type FormatState, formatGroups } from './formatState'

export function showMoreFormatting(
  state: FormatState,
  onEnd: (command: FormatCommand | null) => void,
): void {
  const groups = formatGroups(state)
  choose({ title: 'More formatting', options: groups.map(({ label }) => label) }, (index) => {
    const group = groups[index]
    if (!group) return onEnd(null)
    const { label, commands } = group
    const options = commands.map((command) => `${command.isActive ? '✓ ' : ''}${command.label}`)
    choose({ title: label, options }, (at) => onEnd(commands[at]?.command ?? null))
  })
}

function choose(menu: { title: string; options: string[] }, onChoose: (index: number) => void) {
  const cancelButtonIndex = menu.options.length
  const options = [...menu.options, 'Cancel']
  showChoiceMenu({ ...menu, options, cancelButtonIndex }, (index = cancelButtonIndex) =>
    onChoose(index),
  )
}
