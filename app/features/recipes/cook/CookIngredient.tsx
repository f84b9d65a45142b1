import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { TickMark } from '@fendles/design/controls/TickMark'
import { EditIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { EditField } from '../edit/EditField'
import { changedIngredient } from './changedIngredient'
import type { OpenCook } from './cookSteps'

type Props = {
  row: IngredientRow
  cook: OpenCook
  /** Null for one that this step doesn't take. */
  tick: { isTicked: boolean; toggle(): void } | null
  locale: string
  isEdited: boolean
  onEdit(isEdited: boolean): void
  onSave(line: IngredientLine & { id: string }): Promise<boolean>
}

export function CookIngredient({ row, tick, isEdited, onEdit, ...form }: Props) {
  const theme = useTheme()
  const { amount, name, preparation } = row
  if (isEdited) return <IngredientForm row={row} {...form} onLeave={() => onEdit(false)} />
  const isTicked = tick?.isTicked ?? false
  const words = (
    <AppText
      type="distantNote"
      color={isTicked ? theme.color.tertiary : undefined}
      style={styles.words}
    >
      {amount !== '' && (
        <AppText
          color={isTicked ? theme.color.tertiary : recipePaint(theme).amount}
          style={styles.amount}
        >{`${amount} `}</AppText>
      )}
      {amount === '' ? startWithCapital(name) : name}
      {preparation}
    </AppText>
  )
  return (
    <View testID={`cook-ingredient-${row.key}`} style={styles.row}>
      {tick ? <TickedOff {...tick}>{words}</TickedOff> : words}
      <GlyphButton
        glyph={EditIcon}
        label={`Change ${name} for this cook`}
        onPress={() => onEdit(true)}
      />
    </View>
  )
}

/** The whole line can be pressed, as a box alone is small for a wet finger. */
function TickedOff({
  isTicked,
  toggle,
  children,
}: NonNullable<Props['tick']> & { children: ReactNode }) {
  const { accent, tertiary } = useTheme().color
  return (
    <PlainPressable
      target="still"
      role="checkbox"
      aria-checked={isTicked}
      onPress={toggle}
      style={styles.ticked}
    >
      <View
        style={[
          styles.box,
          isTicked ? { backgroundColor: accent, borderWidth: 0 } : { borderColor: tertiary },
        ]}
      >
        <TickMark checked={isTicked} />
      </View>
      {children}
    </PlainPressable>
  )
}

type FormProps = Pick<Props, 'row' | 'cook' | 'locale' | 'onSave'> & { onLeave(): void }

function IngredientForm({ row, cook, locale, onSave, onLeave }: FormProps) {
  const [typed, setTyped] = useState({ amount: row.amount, name: row.name })
  const line = changedIngredient(cook, row, { typed, locale })
  const save = async () => {
    if (line && (await onSave(line))) onLeave()
  }
  const { shortText: maxLength } = RECIPE_LIMITS
  return (
    <View style={styles.form}>
      <View style={styles.fields}>
        <EditField
          label="Amount"
          value={typed.amount}
          onChangeText={(amount) => setTyped({ ...typed, amount })}
          width={110}
          isAmount
          isInvalid={line === null}
          maxLength={maxLength}
          testID="cook-amount"
        />
        <EditField
          label="Ingredient"
          value={typed.name}
          onChangeText={(name) => setTyped({ ...typed, name })}
          isInvalid={typed.name.trim() === ''}
          maxLength={maxLength}
          testID="cook-name"
        />
      </View>
      <View style={styles.ways}>
        <ActionPill accent label="Only this time" onPress={() => void save()} testID="cook-save" />
        <ActionPill label="Cancel" onPress={onLeave} />
      </View>
    </View>
  )
}

const BOX = 28

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
  },
  ticked: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  box: {
    width: BOX,
    height: BOX,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: radius.pill,
  },
  words: { flex: 1, paddingVertical: space.s2 },
  amount: { fontFamily: families.sansSemiBold },
  form: { gap: space.s2, paddingHorizontal: layout.gutter, paddingVertical: space.s3 },
  fields: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
