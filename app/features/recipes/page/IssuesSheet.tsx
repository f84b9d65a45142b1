import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { recipeIssueFieldLabel } from '@fendles/core/recipes/amounts/recipeIssueFieldLabel'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText, SheetShell } from '@fendles/design'
import { Checkbox } from '@fendles/design/controls/Checkbox'
import { CheckboxText } from '@fendles/design/controls/CheckboxText'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Lists what was uncertain when the recipe was read. */
export function IssuesSheet({ opened, visible, onClose }: Props) {
  const { recipe, reader, thing } = opened
  if (recipe.status !== 'ready') return null

  function answer({ field, reason, acknowledged, acknowledgment }: ShownIssue, id: string) {
    const answering = reader.setIssueAcknowledged(thing.thingId, {
      sourceRevisionId: id,
      field,
      reason,
      acknowledged: !acknowledged,
      expected: acknowledgment,
    })
    return succeedsOrShowsError(answering, whyNotSaved)
  }
  return (
    <AppSheet visible={visible} hideHandle onClose={onClose}>
      <SheetShell title="Details to check" onClose={onClose} testID="recipe-issues">
        {recipe.issues.map((issue) => (
          <Issue
            key={`${issue.field} ${issue.reason}`}
            issue={issue}
            recipe={recipe}
            onToggle={() => answer(issue, recipe.id)}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}

type ShownIssue = ReadyRecipe['issues'][number]

type IssueProps = { issue: ShownIssue; recipe: ReadyRecipe; onToggle(): void }

function Issue({ issue: { field, reason, acknowledged }, recipe, onToggle }: IssueProps) {
  const label = startWithCapital(recipeIssueFieldLabel(field, [recipe.recipe, recipe.original]))
  return (
    <View style={[documentStyles.margins, styles.issue]}>
      <Checkbox checked={acknowledged} onToggle={onToggle} label={`${label}: ${reason}`} />
      <CheckboxText onToggle={onToggle}>
        <AppText type="subhead">{label}</AppText>
        <AppText type="footnote" color={useTheme().color.secondary}>
          {reason}
        </AppText>
      </CheckboxText>
    </View>
  )
}

const styles = StyleSheet.create({
  issue: { flexDirection: 'row', gap: space.s3, paddingVertical: space.s3 },
})
