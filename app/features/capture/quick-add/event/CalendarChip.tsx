import type { OfferedCalendars } from '@fendles/app/parts/phone-calendar/useOfferedCalendars'
import { eventDotColour } from '@fendles/design/colour/eventColours'
import { CalendarIcon } from '@fendles/design/glyphs/icons'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { BoxChip } from '../BoxChip'

type Props = {
  offered: OfferedCalendars['calendars']
  chosenId: string | null
  visible: boolean
  onOpen(): void
  onPick(calendarId: string | null): void
  onClose(): void
}

/** The choice for events that are only saved in this app. */
const FENDLES_ONLY = { value: '', label: 'Fendles' }

/** Lets the person also add a new event to one of the phone's calendars. */
export function CalendarChip({ offered, chosenId, visible, onOpen, onPick, onClose }: Props) {
  const { mode, color } = useTheme()
  if (offered.length === 0) return null
  const chosen = offered.find(({ id }) => id === chosenId)
  const name = chosen?.name ?? FENDLES_ONLY.label
  return (
    <>
      <BoxChip
        glyph={CalendarIcon}
        dot={chosen && (eventDotColour(mode, chosen.colour) ?? color.tertiary)}
        label={name}
        change={{ spokenLabel: `Calendar: ${name}. Change`, onPress: onOpen }}
        testID="event-calendar"
      />
      <ChoiceSheet
        visible={visible}
        title="Which calendar"
        choices={[FENDLES_ONLY, ...offered.map(({ id, name }) => ({ value: id, label: name }))]}
        chosen={chosen?.id ?? FENDLES_ONLY.value}
        onPick={(id) => onPick(id || null)}
        onClose={onClose}
        testID="calendar-choice"
      />
    </>
  )
}
