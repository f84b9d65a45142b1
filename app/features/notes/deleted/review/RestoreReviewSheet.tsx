import { api } from '@fendles/app/base/api/api'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { askDecision } from '@fendles/app/base/frame/askDecision'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { ACTION } from '@fendles/core/wording/action'
import { decision } from '@fendles/core/wording/decision'
import { AppText, EmptyState, SheetShell } from '@fendles/design'
import { TasksKindIcon } from '@fendles/design/glyphs/icons'
import { EMPTY_SELECTION } from '@fendles/design/selection/selectionSet'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { RestoreCandidates } from './RestoreCandidates'
import { toggleChoice } from './toggleChoice'

type Props = {
  noteId: NoteId
  reviewId: string
  visible: boolean
  onClose(): void
  onSaved(): void
}

/** After a note was restored, lets the person choose which of its deleted tasks and links to restore. */
export function RestoreReviewSheet({ noteId, reviewId, visible, onClose, onSaved }: Props) {
  const { danger } = useTheme().color
  const { data, error, refetch } = useQuery({
    queryKey: ['restore-review', noteId, reviewId],
    queryFn: () => api.getRestoreReview(noteId),
    enabled: visible,
    // A task may have changed since the sheet was last open.
    staleTime: 0,
    gcTime: 0,
  })
  // Everything that can be restored is selected at first.
  const [leftOut, setLeftOut] = useState(EMPTY_SELECTION)
  const [isSaving, setSaving] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)
  const candidates = data?.review?.candidates ?? []
  const isChosen = ({ id, newerDeletion }: RestoreCandidate) => !newerDeletion && !leftOut.has(id)

  async function save(): Promise<void> {
    setSaving(true)
    setProblem(null)
    const choices = candidates.map((candidate) => ({
      id: candidate.id,
      version: candidate.version,
      restore: isChosen(candidate),
    }))
    try {
      await api.saveRestoreChoices(noteId, { reviewId, choices })
      onSaved()
    } catch (failed) {
      setProblem(failureWording(failed, FAILURE))
      // The list of tasks and links may be outdated, so load it again.
      void refetch()
    }
    setSaving(false)
  }

  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle busy={isSaving}>
      <SheetShell
        title="Restore tasks and links"
        onClose={onClose}
        buttons={
          data?.review
            ? [
                {
                  label: isSaving ? 'Saving…' : 'Save choices',
                  enabled: !isSaving,
                  onPress: () => askDecision(QUESTION, () => void save()),
                },
              ]
            : []
        }
        testID="restore-review"
      >
        {problem && (
          <AppText color={danger} role="alert" style={styles.problem}>
            {problem}
          </AppText>
        )}
        {data && (
          <RestoreCandidates
            candidates={candidates}
            selected={new Set(candidates.filter(isChosen).map(({ id }) => id))}
            onToggle={(candidate) => setLeftOut(toggleChoice(leftOut, candidate, candidates))}
          />
        )}
        {!data && error && (
          <EmptyState
            glyph={TasksKindIcon}
            headline="Couldn’t load the choices"
            line={failureWording(error, FAILURE)}
            action={{ label: ACTION.tryAgain, onPress: () => refetch() }}
          />
        )}
        {!data && !error && <CandidatesPlaceholder />}
      </SheetShell>
    </AppSheet>
  )
}

function CandidatesPlaceholder() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={3} />
}

const FAILURE = {
  offline: 'Connect to check this note’s restored tasks and links.',
  otherwise: 'Could not save these choices. Try again.',
}

const QUESTION = decision({
  question: 'Save these choices?',
  body: 'Only the selected tasks and links will be restored. The others will stay deleted and this review will close.',
  confirm: 'Save choices',
  cancel: 'Keep reviewing',
})

const styles = StyleSheet.create({
  problem: { paddingHorizontal: layout.gutter, paddingBottom: space.s3 },
})
