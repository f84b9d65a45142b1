import type { ChatSuggestion } from '@fendles/core/chat/suggestions'
import { Chip } from '@fendles/design/chips/Chip'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = { suggestions: readonly ChatSuggestion[]; onPick(prompt: string): void }

export function SuggestionChips({ suggestions, onPick }: Props) {
  if (suggestions.length === 0) return null
  return (
    <View role="group" aria-label="Suggestions" style={styles.chips}>
      {suggestions.map(({ key, label, prompt }) => (
        <Chip key={key} label={label} onPress={() => onPick(prompt)} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
