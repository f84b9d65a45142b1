import { HeaderControl } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { useBeginSelection } from '@fendles/design/selection/useBeginSelection'

/** What can be done with the fendle and with what is on its page. */
export function FendleMenu({ onEdit }: { onEdit(): void }) {
  const select = useBeginSelection()
  const choices = [
    { label: 'Edit fendle', run: onEdit },
    ...(select ? [{ label: 'Select items', run: select }] : []),
  ]
  const open = () =>
    showChoiceMenu(
      {
        options: [...choices.map(({ label }) => label), 'Cancel'],
        cancelButtonIndex: choices.length,
      },
      (chosen) => choices[chosen ?? -1]?.run(),
    )
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More fendle actions"
      onPress={open}
      testID="fendle-menu"
    />
  )
}
