import type { LibrarianAutonomy } from '@fendles/core/wire/person'
import { aiOff } from '@fendles/core/wording/aiOff'
import { AppText, ListGroup, Row } from '@fendles/design'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { useTheme } from '@fendles/design/theme/useTheme'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { useAiConsent } from '../../base/person/aiConsent'
import { showAiOffMessage } from '../../base/person/aiOffMessage'
import { useMe } from '../../base/person/personRecord'
import { unknownSetting } from '../../base/person/settingWording'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import { useOnline } from '../../base/platform/useOnline'
import { SettingsToggleRow } from '../../parts/settings/rows/SettingsToggleRow'
import { SettingsPage } from '../../parts/settings/SettingsPage'

type Choice = { setting: keyof LibrarianAutonomy; title: string; detail: string }

const CHOICES: readonly Choice[] = [
  {
    setting: 'refiles',
    title: 'File notes from your Inbox',
    detail: 'Doesn’t change how new notes are filed',
  },
  { setting: 'newFendles', title: 'Make fendles', detail: 'For notes that don’t fit any of yours' },
  {
    setting: 'descriptions',
    title: 'Describe fendles',
    detail: 'Only those without a description',
  },
]
const ALWAYS_ASKED = ['Merge notes', 'Delete notes']

export function AutonomyScreen() {
  const { secondary } = useTheme().color
  return (
    <SettingsPage
      title="What it may do alone"
      eyebrow="SETTINGS › THE LIBRARIAN"
      back="/settings/librarian"
    >
      <FrameScroll>
        <AppText type="callout" color={secondary}>
          If something is off here, the Librarian suggests it and you decide. You can undo its
          changes for 30 days.
        </AppText>
        <TurnOn />
        <View>
          <SectionLabel label="Without asking" allowWrap />
          <ListGroup>
            {CHOICES.map((choice, index) => (
              <ChoiceRow key={choice.setting} {...choice} last={index === CHOICES.length - 1} />
            ))}
          </ListGroup>
        </View>
        <View>
          <SectionLabel label="Never without asking" allowWrap />
          <ListGroup>
            {ALWAYS_ASKED.map((title, index) => (
              <Row
                key={title}
                title={title}
                trailing="Always asks"
                last={index === ALWAYS_ASKED.length - 1}
              />
            ))}
          </ListGroup>
        </View>
        <View>
          <SectionLabel label="Suggestions" allowWrap />
          <ListGroup>
            <SubFendlesRow />
          </ListGroup>
        </View>
      </FrameScroll>
    </SettingsPage>
  )
}

function TurnOn() {
  const nightsOn = useMe().data?.librarianEnabled
  const isAiOff = useAiConsent() === 'off'
  const change = useChangeSetting()
  if (!isAiOff && nightsOn !== false) return null
  const turnOn = () => {
    if (isAiOff) showAiOffMessage(aiOff.needs('The Librarian'))
    else change({ librarianEnabled: true })
  }
  return (
    <MessageCard
      kind="receipt"
      text={isAiOff ? 'The Librarian is off' : 'The Librarian is off at night'}
      secondLine={isAiOff ? aiOff.line : 'These settings still apply when you run it yourself.'}
      action={{ label: 'Turn on', onPress: turnOn }}
      testID="turn-on-librarian"
    />
  )
}

function ChoiceRow({ setting, title, detail, last }: Choice & { last: boolean }) {
  const { data: person, isLoading } = useMe()
  const isOnline = useOnline()
  const change = useChangeSetting()
  const mode = person?.autonomy?.[setting]
  return (
    <SettingsToggleRow
      title={title}
      detail={detail}
      statusNote={mode ? undefined : unknownSetting(isLoading)}
      value={mode === 'auto'}
      disabled={!isOnline}
      onValueChange={(on) => change({ autonomy: { [setting]: on ? 'auto' : 'propose' } })}
      last={last}
    />
  )
}

function SubFendlesRow() {
  const { data: person, isLoading } = useMe()
  const isOnline = useOnline()
  const change = useChangeSetting()
  const isOn = person?.aiSuggestSubcategories
  return (
    <SettingsToggleRow
      title="Suggest sub-fendles"
      detail="New fendles inside those you have"
      statusNote={isOn === undefined ? unknownSetting(isLoading) : undefined}
      value={isOn ?? true}
      disabled={!isOnline}
      onValueChange={(on) => change({ aiSuggestSubcategories: on })}
      last
    />
  )
}
