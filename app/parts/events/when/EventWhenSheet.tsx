import { DayCalendar } from '@fendles/app/base/dates/pickers/DayCalendar'
import { PickerRoom } from '@fendles/app/base/dates/pickers/PickerRoom'
import { TimeGrid } from '@fendles/app/base/dates/pickers/TimeGrid'
import { useMoment } from '@fendles/app/base/dates/useMoment'
import {
  fieldStillThere,
  fieldsOf,
  openingField,
  pickerKind,
  pillValue,
  sideLabel,
  WHEN_SHEET_WORDING,
  type WhenField,
  withDay,
  withMinute,
} from '@fendles/app/base/dates/whenSheet'
import { isWholeDay, sameSpan, setWholeDay, type WhenSpan } from '@fendles/app/base/dates/whenSpan'
import { clockTime, minuteOfClock } from '@fendles/core/dates/dayMinutes'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { AppText, SheetShell } from '@fendles/design'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { grid } from '@fendles/design/grid'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { PillLine } from './PillLine'

type ChoiceProps = {
  span: WhenSpan
  focus?: 'day' | 'time'
  onDone(span: WhenSpan): void
}

export function EventWhenSheet({
  visible,
  onClose,
  ...choice
}: ChoiceProps & { visible: boolean; onClose(): void }) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <WhenChoice {...choice} />
    </AppSheet>
  )
}

const { title, done, wholeDay, starts, ends } = WHEN_SHEET_WORDING

/** A separate component, so that its state is reset whenever the sheet opens. */
function WhenChoice({ span: eventSpan, focus = 'day', onDone }: ChoiceProps) {
  const { hairlineOnCard } = useTheme().color
  const { now, zone } = useMoment()
  const today = dayKeyInZone(now, zone)
  // Null until the person changes something. Until then the sheet follows the event.
  const [picked, setPicked] = useState<WhenSpan | null>(null)
  const span = picked ?? eventSpan
  /** Remembers the times, so that turning "all day" off restores them. */
  const [before, setBefore] = useState<{ timed: WhenSpan; whole: WhenSpan } | null>(null)
  const [open, setOpen] = useState(() => openingField(eventSpan, focus))
  const fields = fieldsOf(span)
  const line = { span, today, open, onOpen: setOpen }

  function makeWhole(whole: boolean): void {
    const isUnchanged = !whole && before && sameSpan(before.whole, span)
    const next = isUnchanged ? before.timed : setWholeDay(span, whole)
    if (whole) setBefore({ timed: span, whole: next })
    setPicked(next)
    if (!fieldStillThere(next, open)) setOpen('startDay')
  }

  return (
    <SheetShell
      variant="editor"
      title={title}
      buttons={[{ label: done, onPress: () => onDone(span), testID: 'when-done' }]}
      testID="when-sheet"
    >
      <View style={styles.body}>
        <View style={[styles.whole, { borderBottomColor: hairlineOnCard }]}>
          <AppText type="callout" style={styles.wholeLabel}>
            {wholeDay}
          </AppText>
          <SettingsSwitch
            value={isWholeDay(span)}
            onValueChange={makeWhole}
            accessibilityLabel={wholeDay}
            testID="when-whole-day"
          />
        </View>
        <PillLine label={starts} fields={fields.starts} {...line} />
        <PillLine label={ends} fields={fields.ends} {...line} />
        <PickerRoom>
          <Picker key={open} span={span} field={open} today={today} onPick={setPicked} />
        </PickerRoom>
      </View>
    </SheetShell>
  )
}

type PickerProps = {
  span: WhenSpan
  field: WhenField
  today: string
  onPick(span: WhenSpan): void
}

function Picker({ span, field, today, onPick }: PickerProps) {
  // The span before the first tap. Every tap starts from it: to end a 10pm–2am event at 10:30pm,
  // people tap "10pm", which makes it 24 hours long. Adding ":30" to that would end it a day late.
  const [originalSpan, setOriginalSpan] = useState<WhenSpan | null>(null)
  const { day, minute } = pillValue(span, field)
  if (pickerKind(field) === 'date') {
    return (
      <DayCalendar
        day={day}
        today={today}
        span={{ from: span.startDay, to: span.endDay }}
        onPick={(picked) => onPick(withDay(span, field, picked))}
      />
    )
  }

  function pickTime(time: string): void {
    const from = originalSpan ?? span
    setOriginalSpan(from)
    onPick(withMinute(from, field, minuteOfClock(time)))
  }
  return <TimeGrid time={clockTime(minute)} spokenLabel={sideLabel(field)} onPick={pickTime} />
}

const styles = StyleSheet.create({
  body: { paddingHorizontal: grid.margin, gap: space.s2 },
  whole: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: layout.rowMin,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  wholeLabel: { flex: 1 },
})
