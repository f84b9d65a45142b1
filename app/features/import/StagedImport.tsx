import { shortenText } from '@fendles/core/values/shortenText'
import type { ImportBatch, ImportBatchResponse } from '@fendles/core/wire/imports'
import { numberWording } from '@fendles/core/wording/count'
import { AppText, ListGroup, Row } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { TextButton } from '@fendles/design/controls/TextButton'
import { LongRows } from '@fendles/design/lists/LongRows'
import { showAlert } from '@fendles/design/menus/showAlert'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useMutation } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { useLeaveIfInFront } from '../../base/frame/navigation/useLeaveIfInFront'
import { useClient } from '../../base/library/useClient'
import { SettingsToggleRow } from '../../parts/settings/rows/SettingsToggleRow'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { importApi } from './importApi'
import { readBatchAgain } from './importReads'
import {
  buildFolderBreakdown,
  COMMIT_ERROR_FALLBACK,
  DISCARD_ACTION,
  DISCARD_ERROR_FALLBACK,
  DISCARD_QUESTION,
  describeImportError,
  formatImportSummaryLine,
  INTRO_CAVEAT,
  importButtonLabel,
  NOTHING_NEW,
  NOTHING_NEW_ACTION,
  PREVIEW_SAMPLE_COUNT,
  previewItemTitle,
} from './importWording'

/** About two lines on most phones. */
const EXCERPT_LENGTH = 90

/** The buttons come first, because the list of folders can be long. */
export function StagedImport({ batch, folders, preview }: ImportBatchResponse) {
  const hasNew = batch.counts.staged > 0
  const samples = preview.slice(0, PREVIEW_SAMPLE_COUNT)
  const breakdown = buildFolderBreakdown(folders)
  return (
    <SettingsPage title="Import" back="/settings/import">
      <FrameScroll>
        <AppText type="headline" role="status">
          {formatImportSummaryLine(batch.counts)}
        </AppText>
        {hasNew ? <Commit batch={batch} hasFolders={folders.some(isNamed)} /> : <NothingNew />}
        {samples.length > 0 && (
          <View>
            <SectionLabel label="Some of them" allowWrap />
            <ListGroup>
              {samples.map((note) => (
                <Row
                  key={note.id}
                  title={previewItemTitle(note)}
                  fact={shortenText(note.excerpt, EXCERPT_LENGTH) || undefined}
                  last={note === samples.at(-1)}
                />
              ))}
            </ListGroup>
          </View>
        )}
        {breakdown.length > 0 && (
          <View>
            <SectionLabel label="Folders" allowWrap />
            <ListGroup>
              <LongRows
                rows={breakdown}
                renderRow={(folder) => (
                  <Row
                    key={folder.name}
                    title={folder.label}
                    trailing={numberWording(folder.count)}
                    last={folder === breakdown.at(-1)}
                  />
                )}
              />
            </ListGroup>
          </View>
        )}
      </FrameScroll>
    </SettingsPage>
  )
}

const isNamed = ({ name }: ImportBatchResponse['folders'][number]) => name.trim() !== ''

type CommitProps = { batch: ImportBatch; hasFolders: boolean }

function Commit({ batch, hasFolders }: CommitProps) {
  const { danger, secondary } = useTheme().color
  const client = useClient()
  const [makesFendles, setMakesFendles] = useState(true)
  const { mutate, isPending, error } = useMutation({
    mutationFn: () => importApi.commit(batch.id, { folderCategories: makesFendles }),
    // The batch now has another status, which makes `ImportPreviewScreen` open the progress page.
    onSuccess: () => readBatchAgain(client, batch.id),
  })
  return (
    <View style={styles.decision}>
      {hasFolders && (
        <ListGroup>
          <SettingsToggleRow
            title="Turn folders into fendles"
            detail="Keeps their notes and subfolders"
            value={makesFendles}
            onValueChange={setMakesFendles}
            disabled={isPending}
            last
          />
        </ListGroup>
      )}
      {error && (
        <AppText type="footnote" color={danger} role="alert">
          {describeImportError(error, COMMIT_ERROR_FALLBACK)}
        </AppText>
      )}
      <PrimaryButton
        label={importButtonLabel(batch.counts.staged)}
        disabled={isPending}
        busy={isPending}
        onPress={() => mutate()}
      />
      <Discard batchId={batch.id} disabled={isPending} />
      <AppText type="footnote" color={secondary}>
        {INTRO_CAVEAT}
      </AppText>
    </View>
  )
}

function Discard({ batchId, disabled }: { batchId: string; disabled: boolean }) {
  const { danger } = useTheme().color
  const leave = useLeaveIfInFront('/settings/import')
  const { mutate, isPending, error } = useMutation({
    mutationFn: () => importApi.discard(batchId),
    onSuccess: leave,
  })
  const ask = () =>
    showAlert({
      ...DISCARD_QUESTION,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Discard', style: 'destructive', onPress: () => mutate() },
      ],
    })
  return (
    <>
      <View style={styles.second}>
        <TextButton label={DISCARD_ACTION} disabled={disabled || isPending} onPress={ask} />
      </View>
      {error && (
        <AppText type="footnote" color={danger} role="alert">
          {describeImportError(error, DISCARD_ERROR_FALLBACK)}
        </AppText>
      )}
    </>
  )
}

function NothingNew() {
  return (
    <View style={styles.decision}>
      <AppText type="callout" color={useTheme().color.secondary}>
        {NOTHING_NEW}
      </AppText>
      <PrimaryButton label={NOTHING_NEW_ACTION} onPress={() => leaveScreen('/settings/import')} />
    </View>
  )
}

const styles = StyleSheet.create({
  decision: { gap: space.s3 },
  second: { flexDirection: 'row', justifyContent: 'center' },
})
