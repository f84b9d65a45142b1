import { showMessage } from '@fendles/app/base/frame/appMessage'
import { type AiAnswer, useAnswerAiChoice, useMe } from '@fendles/app/base/person/personRecord'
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
import { AI_CHOICE_COPY as copy } from './aiChoiceCopy'

const RECIPIENT_GLYPHS: Glyph[] = [SparklesIcon, SearchIcon, RecordingSourceIcon, LinkIcon]

type Props = {
  firstRun?: boolean
  onNotSaved?(): void
}

export function ThirdPartyAiChoice({ firstRun = false, onNotSaved }: Props) {
  const { accent, secondary } = useTheme().color
  const consent = useMe().data?.thirdPartyAiConsent
  const { mutate, isPending, variables } = useAnswerAiChoice()
  const failed = () => {
    showMessage({ kind: 'failure', text: copy.saveFailedMessage })
    onNotSaved?.()
  }
  const answer = (choice: AiAnswer) => ({
    selected: consent === choice,
    busy: isPending && variables === choice,
    disabled: isPending,
    onPress: () => mutate(choice, { onError: failed }),
  })
  return (
    <View style={styles.choice}>
      <AppText type="title" role="heading">
        {copy.title}
      </AppText>
      <AppText type="callout" color={secondary}>
        {copy.intro}
      </AppText>
      <View style={styles.recipients}>
        {copy.recipients.map((recipient, index) => {
          const Drawing = RECIPIENT_GLYPHS[index] ?? SparklesIcon
          return (
            <View key={recipient} style={styles.recipient}>
              <Drawing color={accent} size={icon.row} />
              <AppText type="callout" style={styles.text}>
                {recipient}
              </AppText>
            </View>
          )
        })}
      </View>
      <AppText type="footnote" color={secondary}>
        {`${copy.offIntro} ${copy.offList}`}
      </AppText>
      <View style={styles.answers}>
        <ChoiceButton label={copy.allow} {...answer('allowed')} />
        <ChoiceButton label={copy.decline} {...answer('declined')} />
      </View>
      <AppText type="footnote" color={secondary}>
        {firstRun ? `${copy.changeIt} ${copy.fullList}` : copy.fullListInSettings}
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
      style={[
        styles.button,
        { borderColor: selected ? accent : hairlineOnCard },
        selected && { backgroundColor: accentSoft },
      ]}
    >
      {selected && !busy && <CheckIcon color={accent} size={icon.mark} />}
      <AppText type="subhead" color={selected ? accent : ink}>
        {busy ? copy.saving : label}
      </AppText>
    </PlainPressable>
  )
}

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
