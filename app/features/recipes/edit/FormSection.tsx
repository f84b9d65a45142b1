import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { dropIndex } from '../../../parts/lists/dropIndex'
import { RECIPE_TYPE } from '../../../parts/recipes/recipeType'
import { RECIPE_WORDING } from '../../../parts/recipes/recipeWording'
import {
  type AnyRow,
  addRow,
  canReorder,
  type EditForm,
  moveRow,
  removeRow,
  type Section,
  typeInRow,
} from './editForm'
import { FormRow } from './FormRow'
import { FORM_SECTIONS, type FormField } from './formFields'
import type { FormProblem } from './formProblems'

type Props = {
  form: EditForm
  section: Section
  /** Without these. */
  hides: readonly string[]
  problems: readonly FormProblem[]
  onChange(form: EditForm): void
}

export function FormSection({ form, section, hides, problems, onChange }: Props) {
  const { accent } = useTheme().color
  const frames = useRef(new Map<string, number>())
  const rows: readonly AnyRow[] = form[section]
  const { add, one, fields } = FORM_SECTIONS[section]
  const shown: FormField[] = fields.filter(({ field }) => !hides.includes(field))

  const drop = (key: string, offset: number) => {
    const centres = rows.map((row) => frames.current.get(row.key) ?? 0)
    const from = rows.findIndex((row) => row.key === key)
    onChange(moveRow(form, section, key, dropIndex(centres, from, offset)))
  }
  return (
    <View>
      <AppText role="heading" type={RECIPE_TYPE.sectionTitle} style={styles.heading}>
        {RECIPE_WORDING[section]}
      </AppText>
      {rows.map((row, at) => (
        <FormRow
          key={row.key}
          row={row}
          fields={shown}
          name={nameOf(row) || `${one} ${at + 1}`}
          problems={problems.filter(({ key }) => key === row.key)}
          canMove={canReorder(rows)}
          onType={(field, text) =>
            onChange(typeInRow(form, section, { key: row.key, field, text }))
          }
          onRemove={() => onChange(removeRow(form, section, row.key))}
          onDrop={(offset) => drop(row.key, offset)}
          onStep={(step) => onChange(moveRow(form, section, row.key, at + step))}
          onLayout={({
            nativeEvent: {
              layout: { y, height },
            },
          }) => frames.current.set(row.key, y + height / 2)}
        />
      ))}
      <PlainPressable
        target="row"
        onPress={() => onChange(addRow(form, section))}
        style={styles.add}
        testID={`recipe-edit-add-${section}`}
      >
        <CapturePlusIcon color={accent} size={icon.row} />
        <AppText type={RECIPE_TYPE.change} color={accent}>
          {add}
        </AppText>
      </PlainPressable>
    </View>
  )
}

function nameOf({ typed }: AnyRow): string {
  return ('name' in typed ? typed.name : typed.text).trim()
}

const styles = StyleSheet.create({
  heading: {
    paddingHorizontal: layout.gutter,
    paddingTop: space.s6,
    paddingBottom: space.s2,
  },
  add: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    minHeight: 44,
    paddingHorizontal: layout.gutter,
  },
})
