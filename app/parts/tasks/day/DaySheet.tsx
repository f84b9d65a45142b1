import { DayCalendar } from '@fendles/app/base/dates/pickers/DayCalendar'
import { PickerRoom } from '@fendles/app/base/dates/pickers/PickerRoom'
import { TimeGrid } from '@fendles/app/base/dates/pickers/TimeGrid'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { clockWording, comingDayWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { LocalDay } from '@fendles/core/tasks/taskDay'
import type { MoveTarget } from '@fendles/core/tasks/taskMove'
import { SheetShell } from '@fendles/design'
import { Segmented } from '@fendles/design/controls/Segmented'
import { CalendarIcon, TimeIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { draftFor } from './dayDraft'

type ChoiceProps = {
  /** The current due date in the person's time zone. */
  day: LocalDay
  onPick(target: MoveTarget): void
}

export function DaySheet({
  visible,
  onClose,
  ...choice
}: ChoiceProps & { visible: boolean; onClose(): void }) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <DayChoice {...choice} />
    </AppSheet>
  )
}

function DayChoice({ day, onPick }: ChoiceProps) {
  const zone = useActiveTimezone()
  const today = dayKeyInZone(useNow([], { midnightIn: zone }), zone)
  const [draft, setDraft] = useState(() => draftFor(day, today))
  const [field, setField] = useState<'day' | 'time'>('day')
  const noDate = { label: 'No date', onPress: () => onPick(null) }
  return (
    <SheetShell
      variant="editor"
      title="Day"
      headerAction={day.dueOn === null ? undefined : noDate}
      buttons={[{ label: 'Done', onPress: () => onPick(draft) }]}
      testID="day-sheet"
    >
      <View style={styles.body}>
        <Segmented
          label="Day or time"
          items={[
            {
              label: comingDayWording({ key: draft.day, time: null }, today) ?? draft.day,
              glyph: CalendarIcon,
            },
            { label: (draft.time && clockWording(draft.time)) ?? 'Time', glyph: TimeIcon },
          ]}
          active={field === 'day' ? 0 : 1}
          onChange={(index) => setField(index === 0 ? 'day' : 'time')}
        />
        <PickerRoom>
          {field === 'day' ? (
            <DayCalendar
              day={draft.day}
              today={today}
              onPick={(picked) => setDraft({ ...draft, day: picked })}
            />
          ) : (
            <TimeGrid
              time={draft.time}
              onPick={(time) => setDraft({ ...draft, time })}
              onClear={() => setDraft({ ...draft, time: null })}
            />
          )}
        </PickerRoom>
      </View>
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.s2, paddingTop: space.s3, paddingHorizontal: grid.margin },
})
