import { usualAisles } from '@fendles/core/shopping/aisles'
import type { ShoppingAisle } from '@fendles/core/shopping/shoppingList'
import { Row, SheetShell } from '@fendles/design'
import { CapturePlusIcon, CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { View } from 'react-native'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'

type Props = {
  aisles: readonly ShoppingAisle[]
  aisleId: string | null
  onMove(target: { aisleId: string } | { newName: string }): Promise<void>
  onNewAisle(): void
  onBack(): void
}

export function MoveLinePage({ aisles, aisleId, onMove, onNewAisle, onBack }: Props) {
  const { accent } = useTheme().color
  const { moveToAnotherAisle, newAisle } = SHOPPING_WORDING
  const isKnown = ({ name }: { name: string }) =>
    aisles.some((aisle) => aisle.name.toLowerCase() === name.toLowerCase())
  // These aisles don't exist yet. Choosing one creates it.
  const others = usualAisles.filter((aisle) => !isKnown(aisle))
  const choices = [
    ...aisles.map(({ id, name, position }) => ({
      key: id,
      name,
      position,
      target: { aisleId: id },
    })),
    ...others.map(({ name, position }) => ({
      key: name,
      name,
      position,
      target: { newName: name },
    })),
  ].sort((a, b) => a.position - b.position)
  return (
    <SheetShell title={moveToAnotherAisle} onClose={onBack} testID="shopping-move">
      <View role="radiogroup" aria-label={moveToAnotherAisle}>
        {choices.map(({ key, name, target }) => (
          <Row
            key={key}
            title={name}
            radio
            selected={key === aisleId}
            trailingSlot={
              key === aisleId ? <CheckIcon color={accent} size={icon.row} /> : undefined
            }
            onPress={() => onMove(target)}
          />
        ))}
      </View>
      <Row
        title={newAisle}
        titleColor={accent}
        lead={<CapturePlusIcon color={accent} size={icon.row} />}
        onPress={onNewAisle}
        last
      />
    </SheetShell>
  )
}
