import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useCreateFendle } from '../fendleActions'

type Props = { name: string; onCreated(id: string): void }

/** Makes the fendle that a search has looked for in vain. */
export function CreateRow({ name, onCreated }: Props) {
  const { accent, danger } = useTheme().color
  const createFendle = useCreateFendle()
  const [isCreating, setCreating] = useState(false)
  const [problem, setProblem] = useState<{ name: string; text: string } | null>(null)

  async function create(): Promise<void> {
    setCreating(true)
    try {
      onCreated(await createFendle({ name, parentId: null }))
    } catch (error) {
      setProblem({ name, text: error instanceof Error ? error.message : String(error) })
    }
    setCreating(false)
  }

  return (
    <View>
      <PlainPressable
        target="row"
        aria-label={`Create ${name}`}
        disabled={isCreating}
        onPress={() => create()}
        style={styles.row}
      >
        <CapturePlusIcon color={accent} size={icon.mark} />
        <AppText type="subhead" color={accent} numberOfLines={2} style={styles.words}>
          {isCreating ? `Creating “${name}”…` : `Create “${name}”`}
        </AppText>
      </PlainPressable>
      {problem?.name === name && (
        <AppText type="footnote" color={danger} role="alert" style={styles.problem}>
          {problem.text}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: grid.margin,
  },
  words: { flexShrink: 1 },
  problem: { paddingHorizontal: grid.margin },
})
