import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage, tellWithUndo } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { phoneClient } from '@fendles/app/base/library/phoneClient'
import { readPeopleSharedWith } from '@fendles/app/parts/sharing/confirmSharing'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { reviewCountLine, selectableActionIds } from '@fendles/core/librarian/actCounts'
import { affectedFendles } from '@fendles/core/librarian/affectedFendles'
import type { ChangeSetDetail } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { LongRows } from '@fendles/design/lists/LongRows'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useSheetOpenNow } from '@fendles/design/sheets/useSheetOpenNow'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSeenBy } from '../../useSeenBy'
import { applyActs, dismissActs, reopenActs, useApplying } from '../applyActs'
import type { ApplyOutcome } from '../applyOutcome'
import { useChangeSet } from '../changeSetReads'
import type { ChosenActs } from '../changeSetsApi'
import { undoChangeSet } from '../undoChangeSet'
import { AffectedFendlesView } from './AffectedFendlesView'
import { ActionRow, GroupHeaderRow } from './ReviewRows'
import {
  type Deselected,
  selectedActs,
  selectionOf,
  tidyUpFooterState,
  tidyUpGroups,
  toggleAll,
} from './tidyUpReview'
import { useLibraryOfActs } from './useLibraryOfActs'

export type ReviewSubject = { changeSetId: string; title: string }

type Props = {
  /** Null closes the sheet. */
  subject: ReviewSubject | null
  onClose(): void
}

export function TidyUpReviewSheet({ subject, onClose }: Props) {
  const shown = useLastValueWhileClosing(subject !== null, subject)
  return (
    <AppSheet visible={subject !== null} onClose={onClose} hideHandle>
      {shown && <Review key={shown.changeSetId} {...shown} onClose={onClose} />}
    </AppSheet>
  )
}

type ReviewProps = ReviewSubject & { onClose(): void }

function Review({ changeSetId, title, onClose }: ReviewProps) {
  const { data: detail, isError, refetch } = useChangeSet(changeSetId)
  if (detail) return <OpenReview title={title} detail={detail} onClose={onClose} />
  return (
    <SheetShell title={title} onClose={onClose}>
      {isError ? (
        <CouldNotRead glyph={FendlesIcon} object="these changes" onRetry={() => void refetch()} />
      ) : (
        <ReviewPlaceholder />
      )}
    </SheetShell>
  )
}

function ReviewPlaceholder() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={3} />
}

type OpenProps = { title: string; detail: ChangeSetDetail; onClose(): void }

function OpenReview({ title, detail, onClose }: OpenProps) {
  const { secondary } = useTheme().color
  const { changeSet, actions } = detail
  const [leftOut, setLeftOut] = useState<Deselected>(new Set())
  const { apply, dismiss, trouble } = useDecision(changeSet.id, onClose)
  const library = useLibraryOfActs(actions)
  const applying = useApplying(changeSet.id)
  const seenBy = useSeenBy()
  const open = selectableActionIds(actions)
  const chosen = selectedActs(actions, leftOut)
  const refused = open.filter((id) => leftOut.has(id))
  const fendles = library ? affectedFendles(chosen, library) : []
  const toggle = (ids: readonly string[]) => setLeftOut(toggleAll(ids, leftOut))
  const footer = tidyUpFooterState({ applying, chosenCount: chosen.length, open: open.length })
  return (
    <SheetShell
      title={title}
      onClose={onClose}
      testID="tidy-up-review"
      buttons={
        open.length > 0
          ? [
              {
                ...footer,
                onPress: () => apply({ actionIds: chosen.map(({ id }) => id), refused }),
                testID: 'tidy-up-apply',
              },
              {
                label: open.length > 1 ? 'Skip all' : 'Skip',
                variant: 'secondary',
                enabled: !applying,
                onPress: () => dismiss(open),
              },
            ]
          : []
      }
    >
      <View style={styles.head}>
        <AppText type="footnote" color={secondary} style={styles.count}>
          {reviewCountLine(actions)}
          {/* "fill" suggests notes for a fendle, when the person asks for them. */}
          {changeSet.source === 'fill' && `${SEPARATOR}They keep their other fendles`}
        </AppText>
        {open.length > 1 && (
          <TextButton
            label={chosen.length === open.length ? 'Select none' : 'Select all'}
            inset={false}
            onPress={() => toggle(open)}
          />
        )}
      </View>
      {trouble && (
        <MessageLine
          kind={messageKind(trouble)}
          text={trouble.title}
          secondLine={trouble.body ?? undefined}
          announce
        />
      )}
      {tidyUpGroups(actions).map((group) => (
        <View key={group.opType}>
          {group.label !== '' && (
            <GroupHeaderRow
              group={group}
              ticked={selectionOf(group.selectableIds, leftOut)}
              onToggle={() => toggle(group.selectableIds)}
            />
          )}
          <LongRows
            rows={group.actions}
            renderRow={(act) => (
              <ActionRow
                key={act.id}
                act={act}
                seenBy={seenBy(act)}
                ticked={!leftOut.has(act.id)}
                onToggle={() => toggle([act.id])}
              />
            )}
          />
        </View>
      ))}
      <AffectedFendlesView fendles={fendles} />
    </SheetShell>
  )
}

type Decision = { actionIds: readonly string[]; refused: readonly string[] }

/**
 * Applies or skips the proposed changes. Problems with applying them are shown in the sheet, or in
 * a message if the sheet has been closed.
 */
function useDecision(changeSetId: string, onClose: () => void) {
  const [trouble, setTrouble] = useState<ApplyOutcome | null>(null)
  const isOpenNow = useSheetOpenNow()

  async function apply({ actionIds, refused }: Decision): Promise<void> {
    setTrouble(null)
    const sharedWith = await readPeopleSharedWith(phoneClient())
    const outcome = await applyActs({ changeSetId, actionIds })
    const { kind, title, body } = outcome
    if (kind === 'applied') {
      if (isOpenNow()) onClose()
      tellWithUndo({
        // If some notes stay where they are, the body says why.
        did: receipt({ did: title, detail: body ?? undefined }),
        undo: () => undoOrFail(changeSetId, { actionIds, told: sharedWith }),
        undone: 'Taken back',
      })
      // Otherwise Catch up would ask about the deselected changes again.
      if (refused.length > 0) {
        await succeedsOrShowsError(dismissActs({ changeSetId, actionIds: refused }), NOT_SKIPPED)
      }
    } else if (isOpenNow()) setTrouble(outcome)
    else showMessage({ kind: messageKind(outcome), text: title })
  }

  async function dismiss(actionIds: readonly string[]): Promise<void> {
    const skipped = await changeWithMessage({
      change: () => dismissActs({ changeSetId, actionIds }),
      did: `${numberWording(actionIds.length)} skipped`,
      undo: () => reopenActs({ changeSetId, actionIds }),
      failed: NOT_SKIPPED,
    })
    if (skipped) onClose()
  }
  return { apply, dismiss, trouble }
}

function messageKind({ kind }: ApplyOutcome) {
  return kind === 'still_working' ? 'receipt' : 'failure'
}

const NOT_SKIPPED = failure({ verb: 'skip these', detail: 'they’re still here' })

async function undoOrFail(changeSetId: string, chosen: ChosenActs): Promise<void> {
  const { kind } = await undoChangeSet(changeSetId, chosen)
  if (kind === 'partial' || kind === 'failed') throw new ChangedSinceError()
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingBottom: space.s2,
  },
  count: { flex: 1 },
})
