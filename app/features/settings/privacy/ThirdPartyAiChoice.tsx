import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { type AiAnswer, useAnswerAiChoice, useMe } from '@fendles/app/base/person/personRecord'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { AppText } from '@fendles/design'
import {
  CheckIcon,
  type Glyph,
  LinkIcon,
  RecordingSourceIcon,
  SearchIcon,
  SparklesIcon,
} from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

const RECIPIENTS: { glyph: Glyph; text: string }[] = [
  { glyph: SparklesIcon, text: 'AI models that file notes, read attachments and answer chat' },
  { glyph: SearchIcon, text: 'Search models that let you search your notes by meaning' },
  { glyph: RecordingSourceIcon, text: 'Speech-to-text services for voice notes and dictation' },
  {
    glyph: LinkIcon,
    text: 'Lookup services for links you save and places, films and books you mention',
  },
]

export const AI_CHOICE_TITLE = 'AI and your notes'

type Props = {
  firstRun?: boolean
  onNotSaved?(): void
}

export function ThirdPartyAiChoice({ firstRun = false, onNotSaved }: Props) {
  const { accent, secondary } = useTheme().color
  const consent = useMe().data?.thirdPartyAiConsent
  // `mutate` would report no error after the person has left the page, and they would believe that AI is off.
  const { mutateAsync, isPending, variables } = useAnswerAiChoice()
  const save = async (choice: AiAnswer) => {
    if (!(await succeedsOrShowsError(mutateAsync(choice), NOT_SAVED))) onNotSaved?.()
  }
  const answer = (choice: AiAnswer) => ({
    selected: consent === choice,
    busy: isPending && variables === choice,
    disabled: isPending,
    onPress: () => save(choice),
  })
  return (
    <View style={styles.choice}>
      <AppText type="title" role="heading">
        {AI_CHOICE_TITLE}
      </AppText>
      <AppText type="callout" color={secondary}>
        Fendles can use AI and lookup services to file your notes, answer chat, read attachments and
        turn speech into text. When enabled, only what each job needs is sent to:
      </AppText>
      <View style={styles.recipients}>
        {RECIPIENTS.map(({ glyph: RecipientGlyph, text }) => (
          <View key={text} style={styles.recipient}>
            <RecipientGlyph color={accent} size={icon.row} />
            <AppText type="callout" style={styles.text}>
              {text}
            </AppText>
          </View>
        ))}
      </View>
      <AppText type="footnote" color={secondary}>
        If you keep it off, you can still save, read, search by word and organize notes yourself.
        These are off: voice notes and dictation, link previews, place, film and book details,
        automatic tasks and dates, reading attachments, the Librarian, chat, and search by meaning.
      </AppText>
      <View style={styles.answers}>
        <ChoiceButton label="Allow AI processing" {...answer('allowed')} />
        <ChoiceButton label="Keep AI processing off" {...answer('declined')} />
      </View>
      <AppText type="footnote" color={secondary}>
        {firstRun
          ? `${aiOff.changeIt} More detail is in Settings → How your data is handled.`
          : 'How your data is handled is summarized below.'}
      </AppText>
    </View>
  )
}

type ChoiceButtonProps = {
  label: string
  selected: boolean
  busy: boolean
  disabled: boolean
  onPress(): void
}

function ChoiceButton({ label, selected, busy, disabled, onPress }: ChoiceButtonProps) {
  const { accent, accentSoft, hairlineOnCard, ink } = useTheme().color
  return (
    <PlainPressable
      target="chip"
      onPress={onPress}
      disabled={disabled}
      aria-label={label}
      aria-pressed={selected}
      aria-busy={busy}
      accessibilityState={{ selected, disabled }}
      style={[
        styles.button,
        { borderColor: selected ? accent : hairlineOnCard },
        selected && { backgroundColor: accentSoft },
      ]}
    >
      {selected && !busy && <CheckIcon color={accent} size={icon.mark} />}
      <AppText type="subhead" color={selected ? accent : ink}>
        {busy ? 'Saving…' : label}
      </AppText>
    </PlainPressable>
  )
}

const NOT_SAVED = failure({ verb: 'save', object: 'your choice', detail: 'check your connection' })

const styles = StyleSheet.create({
  choice: { gap: space.s4 },
  recipients: { gap: space.s3 },
  recipient: { flexDirection: 'row', gap: space.s3 },
  text: { flex: 1 },
  answers: { gap: space.s2 },
  button: {
    minHeight: size.button,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s2,
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
    borderWidth: 1.5,
    borderRadius: radius.pill,
  },
})
