import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { BandEventRow } from './BandEventRow'
import { BandTaskRow } from './BandTaskRow'
import { DayCard } from './DayCard'
import { DayRows } from './DayRows'
import { DayText } from './DayText'
import { DAY_TITLE_LEFT } from './dayColumns'
import type { BandRow } from './dayPage'

const INITIAL_ROWS = 2

/** Beyond this share of the window's height, the rows scroll. */
const MAX_WINDOW_SHARE = 0.4

/** The card above the hours, with overdue tasks, all-day events and tasks that are due without a time. */
export function DayBand({ rows }: { rows: readonly BandRow[] }) {
  const [isOpen, setOpen] = useState(false)
  const maxHeight = useWindowDimensions().height * MAX_WINDOW_SHARE
  if (rows.length === 0) return null
  const hidden = rows.length - INITIAL_ROWS
  const shown = isOpen ? rows : rows.slice(0, INITIAL_ROWS)
  return (
    <DayCard testID="day-band">
      <ScrollView showsVerticalScrollIndicator={false} style={{ maxHeight }}>
        <DayRows rows={shown}>
          {(row, index) => (
            <BandLine key={idOf(row)} row={row} last={hidden <= 0 && index === shown.length - 1} />
          )}
        </DayRows>
      </ScrollView>
      {hidden > 0 && <MoreRows hidden={hidden} isOpen={isOpen} onPress={() => setOpen(!isOpen)} />}
    </DayCard>
  )
}

function BandLine({ row, last }: { row: BandRow; last: boolean }) {
  const { hairlineOnCard } = useTheme().color
  return (
    <View>
      {row.kind === 'event' ? <BandEventRow event={row.event} /> : <BandTaskRow row={row} />}
      {!last && <RowSeparator color={hairlineOnCard} left={DAY_TITLE_LEFT} right={0} />}
    </View>
  )
}

function idOf(row: BandRow): string {
  return row.kind === 'event' ? row.event.id : row.task.id
}

type MoreProps = { hidden: number; isOpen: boolean; onPress(): void }

function MoreRows({ hidden, isOpen, onPress }: MoreProps) {
  const { accent } = useTheme().color
  return (
    <PlainPressable
      target="row"
      aria-expanded={isOpen}
      aria-label={isOpen ? 'Show less' : `Show ${hidden} more`}
      onPress={onPress}
      testID="band-more"
      style={styles.more}
    >
      <DayText kind="more" color={accent}>
        {isOpen ? 'Show less' : `+${hidden} more`}
      </DayText>
      <View style={isOpen && styles.turned}>
        <CaretDownIcon color={accent} size={icon.caret} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  more: {
    minHeight: 30,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingLeft: DAY_TITLE_LEFT,
    paddingRight: space.s3,
  },
  turned: { transform: [{ rotate: '180deg' }] },
})
