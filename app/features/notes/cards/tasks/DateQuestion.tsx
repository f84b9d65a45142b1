import type { ThingId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { TaskOnNote } from './noteTaskRows'

type DatedTask = { id: ThingId; title: string }

type Props = {
  tasks: readonly TaskOnNote[]
  /** Called with null if the date belongs to none of the tasks. */
  onAnswer(task: DatedTask | null): void
}

export function DateQuestion({ tasks, onAnswer }: Props) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.question}>
      <AppText type="callout" color={secondary}>
        {`This note has a date but ${tasks.length} tasks. Which one?`}
      </AppText>
      <View style={styles.choices}>
        {tasks.map(({ listRow: { task, title } }) => (
          <Choice
            key={task.id}
            wording={title}
            spokenLabel={`The date is for ${title}`}
            onPress={() => onAnswer({ id: task.id, title })}
          />
        ))}
        <Choice wording="None" spokenLabel="None of these tasks" onPress={() => onAnswer(null)} />
      </View>
    </View>
  )
}

function Choice({
  wording,
  spokenLabel,
  onPress,
}: {
  wording: string
  spokenLabel: string
  onPress(): void
}) {
  return (
    <PlainPressable target="chip" aria-label={spokenLabel} onPress={onPress} style={styles.choice}>
      <AppText type="subhead" color={useTheme().color.accent} numberOfLines={1}>
        {wording}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  question: {
    paddingLeft: layout.cardPadding + size.check + space.s3,
    paddingRight: layout.cardPadding,
    paddingVertical: space.s2,
  },
  choices: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s5 },
  choice: { minHeight: size.control, maxWidth: '100%', justifyContent: 'center' },
})
