import { dropIndex } from '@fendles/app/parts/lists/dropIndex'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { partHeadings } from '@fendles/core/recipes/amounts/partHeadings'
import { RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { Fragment, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  type AnyRow,
  addRow,
  type ChangeForm,
  canReorder,
  type EditForm,
  ingredientGroupOf,
  moveRow,
  type Section,
} from './editForm'
import { FormRow } from './FormRow'
import { FORM_SECTIONS, type FormField } from './formFields'
import { splitTypedIngredients } from './formLines'
import type { FormProblem } from './formProblems'

type Props = {
  form: EditForm
  section: Section
  hides: readonly string[]
  problems: readonly FormProblem[]
  problemToFocus: FormProblem | null
  onChange: ChangeForm
}

const NO_PROBLEMS: readonly FormProblem[] = []

export function FormSection({ form, section, hides, problems, problemToFocus, onChange }: Props) {
  const { accent, secondary } = useTheme().color
  const centres = useRef(new Map<string, number>())
  const rows: readonly AnyRow[] = form[section]
  const { add: addLabel, rowName, fields } = FORM_SECTIONS[section]
  const parts = partHeadings(rows.map(ingredientGroupOf))
  const visibleFields: FormField[] = fields.filter(({ field }) => !hides.includes(field))
  const canAdd = rows.length < RECIPE_LIMITS.lines
  const add = () => onChange((current) => addRow(splitTypedIngredients(current), section))
  const problemsOf = (row: AnyRow) => {
    const found = problems.filter(({ key }) => key === row.key)
    return found.length > 0 ? found : NO_PROBLEMS
  }

  const measure = (key: string, centre: number) => {
    centres.current.set(key, centre)
  }
  const drop = (key: string, offset: number) => {
    const measured = new Map(centres.current)
    onChange((current) => {
      const keys = current[section].map((row) => row.key)
      const rowCentres = keys.map((rowKey) => measured.get(rowKey) ?? 0)
      return moveRow(current, section, key, dropIndex(rowCentres, keys.indexOf(key), offset))
    })
  }
  return (
    <View>
      <AppText role="heading" type={RECIPE_TYPE.sectionTitle} style={styles.heading}>
        {RECIPE_WORDING[section]}
      </AppText>
      {rows.map((row, index) => (
        <Fragment key={row.key}>
          {parts[index] && (
            <AppText type="footnote" color={secondary} style={styles.part}>
              {startWithCapital(parts[index])}
            </AppText>
          )}
          <FormRow
            row={row}
            fields={visibleFields}
            name={nameOf(row) || `${rowName} ${index + 1}`}
            section={section}
            problems={problemsOf(row)}
            problemToFocus={problemToFocus?.key === row.key ? problemToFocus : null}
            place={canReorder(rows) ? { index, count: rows.length } : null}
            toNextRow={canAdd && index === rows.length - 1 ? add : undefined}
            onChange={onChange}
            onMeasure={measure}
            onDrop={drop}
          />
        </Fragment>
      ))}
      {canAdd && (
        <PlainPressable
          target="row"
          onPress={add}
          style={styles.add}
          testID={`recipe-edit-add-${section}`}
        >
          <CapturePlusIcon color={accent} size={icon.row} />
          <AppText type={RECIPE_TYPE.change} color={accent}>
            {addLabel}
          </AppText>
        </PlainPressable>
      )}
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
  part: { paddingHorizontal: layout.gutter, paddingTop: space.s3 },
  add: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    minHeight: 44,
    paddingHorizontal: layout.gutter,
  },
})
