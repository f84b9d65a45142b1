import {
  calendarsInOrder,
  type PhoneCalendarChoice,
} from '@fendles/client/phone-calendar/calendarsForNewEvents'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { ListGroup, Row } from '@fendles/design'
import { eventDotColour } from '@fendles/design/colour/eventColours'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { type ComponentProps, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import {
  DELETE_THERE_CHOICES,
  NO_CALENDAR,
  sendToChoices,
  spokenChoice,
  spokenSwitch,
} from './calendarChoices'
import { changeConnection } from './changeConnection'
import { LoadingLine } from './LoadingLine'

type Props = {
  settings: ConnectionSettings
  isReading?: boolean
  /** Whether another phone reads the calendar. Only that phone can change the settings. */
  isLocked?: boolean
}

export function CalendarSettings({ settings, isReading = false, isLocked = false }: Props) {
  const { tertiary } = useTheme().color
  const calendars = calendarsInOrder(settings)
  const sendTo = sendToChoices(settings)
  const chosen = sendTo.find(({ value }) => value === settings.alsoSendTo)?.value ?? NO_CALENDAR
  return (
    <>
      <ListGroup>
        {calendars.map((calendar, index) => (
          <CalendarRow
            key={calendar.id}
            calendar={calendar}
            isLocked={isLocked}
            last={index === calendars.length - 1}
          />
        ))}
        {calendars.length === 0 &&
          (isReading ? (
            <LoadingLine spokenLabel="Reading your calendars" inRow />
          ) : (
            <Row title="No calendars on this iPhone" titleColor={tertiary} last />
          ))}
      </ListGroup>
      <ListGroup>
        <ChoiceRow
          title="Fendles events also go to"
          choices={sendTo.map(({ colour, ...choice }) => ({
            ...choice,
            lead: colour === null ? null : <CalendarDot colour={colour} />,
          }))}
          chosen={chosen}
          isLocked={isLocked}
          testID="also-send-to"
          onPick={(id) =>
            changeConnection(phoneCalendarActions.setAlsoSendTo(id === NO_CALENDAR ? null : id))
          }
        />
        <ChoiceRow
          title="Deleting here deletes there"
          choices={DELETE_THERE_CHOICES}
          chosen={settings.deleteThere}
          isLocked={isLocked}
          last
          testID="delete-there"
          onPick={(choice) => changeConnection(phoneCalendarActions.setDeleteThere(choice))}
        />
      </ListGroup>
    </>
  )
}

type RowProps = { calendar: PhoneCalendarChoice; isLocked: boolean; last: boolean }

function CalendarRow({ calendar, isLocked, last }: RowProps) {
  const { ink, tertiary } = useTheme().color
  const { id, name, colour, shown, readOnly } = calendar
  return (
    <Row
      lead={<CalendarDot colour={colour} />}
      title={name}
      titleColor={isLocked ? tertiary : ink}
      fact={readOnly ? 'Can’t edit' : undefined}
      trailingSlot={
        <SettingsSwitch
          value={shown}
          onValueChange={(next) =>
            changeConnection(phoneCalendarActions.setCalendarShown(id, next))
          }
          accessibilityLabel={spokenSwitch(calendar, isLocked)}
          disabled={isLocked}
        />
      }
      last={last}
    />
  )
}

function CalendarDot({ colour }: { colour: string }) {
  const { mode, color } = useTheme()
  const backgroundColor = eventDotColour(mode, colour) ?? color.tertiary
  return <View style={[styles.dot, { backgroundColor }]} />
}

type ChoiceProps<Value extends string> = Pick<
  ComponentProps<typeof ChoiceSheet<Value>>,
  'title' | 'choices' | 'onPick' | 'testID'
> & {
  chosen: Value
  isLocked: boolean
  last?: boolean
}

function ChoiceRow<Value extends string>({ isLocked, last, ...choice }: ChoiceProps<Value>) {
  const { title, choices, chosen, onPick, testID } = choice
  const { ink, tertiary } = useTheme().color
  const [isOpen, setOpen] = useState(false)
  const value = choices.find((one) => one.value === chosen)?.label ?? ''
  const canChoose = !isLocked && choices.length > 1
  return (
    <>
      <Row
        title={title}
        titleColor={isLocked ? tertiary : ink}
        trailing={value}
        chevron={canChoose}
        accessibilityLabel={spokenChoice(title, value, isLocked)}
        last={last}
        onPress={canChoose ? () => setOpen(true) : undefined}
      />
      <ChoiceSheet
        visible={isOpen && canChoose}
        title={title}
        choices={choices}
        chosen={chosen}
        onPick={(picked) => {
          setOpen(false)
          onPick(picked)
        }}
        onClose={() => setOpen(false)}
        testID={testID}
      />
    </>
  )
}

const styles = StyleSheet.create({ dot: { width: 12, height: 12, borderRadius: 6 } })
