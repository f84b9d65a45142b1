import type { FendleId } from '@fendles/core/ids/recordId'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { fendlePigment } from '../../parts/fendles/fendlePigment'
import { useFendleCounts, useFendleTree } from '../../parts/fendles/fendleReads'
import type { BlockStyle } from './blockStyle'
import { type Choice, ChoiceLane } from './ChoiceLane'
import type { TimedBlocks } from './harnessSet'
import { NOTE_CARD_VARIANTS, type VariantId } from './noteCardVariants'

export type HarnessSetup = {
  /** Null for the whole library. */
  fendleId: FendleId | null
  /** Null for all designs, one below the other. */
  variant: VariantId | null
  treatment: BlockStyle['treatment']
  /** Draws many blocks at once to measure how long that takes. */
  timedBlocks: TimedBlocks | null
}

const VARIANTS: Choice<VariantId | null>[] = [
  { value: null, label: 'All' },
  ...NOTE_CARD_VARIANTS.map(({ id, name }) => ({ value: id, label: name })),
]

const TREATMENTS: Choice<BlockStyle['treatment']>[] = [
  { value: 'tile', label: 'Side by side' },
  { value: 'stack', label: 'Stacked' },
  { value: 'one', label: 'Only the first' },
]

const TIMED: Choice<TimedBlocks | null>[] = [
  { value: null, label: 'Off' },
  { value: 'pictures', label: 'Pictures' },
  { value: 'pins', label: 'Pins' },
  { value: 'live-maps', label: 'Live maps' },
]

type Props = { setup: HarnessSetup; onChange(setup: HarnessSetup): void }

/** Chooses the designs to compare and the notes to show. */
export function HarnessLanes({ setup, onChange }: Props) {
  const { fendleId, variant, treatment, timedBlocks } = setup
  const hasBlocks = variant === null || variant === 'block'
  return (
    <>
      <ChoiceLane
        label="Fendle"
        choices={useFendleChoices()}
        chosen={fendleId}
        onChoose={(chosen) => onChange({ ...setup, fendleId: chosen })}
      />
      <ChoiceLane
        label="Time to lay out"
        choices={TIMED}
        chosen={timedBlocks}
        onChoose={(chosen) => onChange({ ...setup, timedBlocks: chosen })}
      />
      {timedBlocks === null && (
        <ChoiceLane
          label="Design"
          choices={VARIANTS}
          chosen={variant}
          onChoose={(chosen) => onChange({ ...setup, variant: chosen })}
        />
      )}
      {timedBlocks === null && hasBlocks && (
        <ChoiceLane
          label="Pictures of a block"
          choices={TREATMENTS}
          chosen={treatment}
          onChoose={(chosen) => onChange({ ...setup, treatment: chosen })}
        />
      )}
    </>
  )
}

function useFendleChoices(): Choice<FendleId | null>[] {
  const theme = useTheme()
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const fendles = tree.childrenOf(null).map(({ id, name }) => {
    const pigment = fendlePigment(tree, id)
    const dot = pigment ? fendleMark(theme, pigment.fill) : undefined
    return { value: id, label: name, dot, count: counts.get(id) }
  })
  return [{ value: null, label: 'All notes' }, ...fendles]
}
