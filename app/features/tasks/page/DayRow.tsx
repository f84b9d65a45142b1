import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { planDay } from '@fendles/app/parts/tasks/day/planDay'
import { AppText, Row } from '@fendles/design'
import { CalendarIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { RowGlyph } from './RowGlyph'
import type { PageTask } from './taskPageReads'
import { dayRowWording } from './taskWording'

export function DayRow({ task, now }: { task: PageTask; now: number }) {
  const { danger, secondary } = useTheme().color
  const { text, tone } = dayRowWording(task, { now, zone: useActiveTimezone() })
  const isLate = tone === 'late'
  return (
    <Row
      title="Day"
      lead={<RowGlyph glyph={CalendarIcon} />}
      trailingSlot={
        <AppText type="footnote" tabular color={isLate ? danger : secondary}>
          {text}
        </AppText>
      }
      accessibilityLabel={`Day, ${isLate ? `overdue ${text}` : text}`}
      onPress={() => planDay(task)}
      chevron
      testID="task-day"
    />
  )
}
