import { foldForSearch } from '@fendles/core/search/evidence'
import { chip } from '@fendles/design/chips/chipGeometry'
import { grid } from '@fendles/design/grid'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { PickChip } from './PickChip'
import type { SectionProps } from './sectionProps'

export function TermsSection({ section, isAlone, onToggle }: SectionProps<'words'>) {
  const { label, words } = section
  const { secondary } = useTheme().color
  const [draft, setDraft] = useState('')
  const add = () => {
    const word = draft.trim()
    if (word === '') return
    const isThere = words.some((one) => foldForSearch(one) === foldForSearch(word))
    if (!isThere) onToggle(word)
    setDraft('')
  }
  return (
    <View role="group" aria-label={label}>
      {!isAlone && <SectionLabel label={label} />}
      {words.length > 0 && (
        <View style={styles.chips}>
          {words.map((word) => {
            const remove = () => onToggle(word)
            return <PickChip key={word} label={word} picked onPress={remove} onClear={remove} />
          })}
        </View>
      )}
      <View style={styles.box}>
        <AppTextInput
          type="callout"
          value={draft}
          onChangeText={setDraft}
          onSubmitEditing={add}
          // Many people press "Show" without confirming the word first.
          onBlur={add}
          submitBehavior="submit"
          returnKeyType="done"
          autoCapitalize="none"
          autoCorrect={false}
          placeholder="Add one"
          placeholderTextColor={secondary}
          aria-label={label}
          style={styles.field}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: chip.gap,
    marginHorizontal: grid.margin,
    marginTop: space.s2,
  },
  box: {
    marginTop: space.s2,
    marginHorizontal: grid.margin - space.s2,
    borderRadius: radius.sm,
  },
  field: { minHeight: size.search, paddingHorizontal: space.s2 },
})
