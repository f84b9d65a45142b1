import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { isHeading } from '@fendles/app/parts/lists/arrangeRows'
import { ListPage } from '@fendles/app/parts/lists/ListPage'
import { SelectableList } from '@fendles/app/parts/lists/selection/SelectableList'
import type { ListedFile } from '@fendles/client/reads/listedFiles'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FilesKindIcon } from '@fendles/design/glyphs/icons'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { FileRow } from './FileRow'
import { FileSheet } from './FileSheet'
import { FilesDownloadNotice } from './FilesDownloadNotice'
import { useFileList } from './useFileList'

/** Selecting a file selects its note with all of its files. */
export function FilesScreen({ fendleId }: { fendleId: FendleId | null }) {
  const theme = useTheme()
  const { list, titles } = useFileList(fendleId)
  const [openedFile, setOpenedFile] = useState<ListedFile | null>(null)
  const [isOpen, setIsOpen] = useState(false)
  const { fendles } = list.context
  // When scrolling very fast, a row can appear before its title has been read.
  const titleOf = ({ noteId }: ListedFile) => titles.get(noteId) ?? ' '

  function open(file: ListedFile): void {
    setOpenedFile(file)
    setIsOpen(true)
  }

  function colourOf({ fendleIds: [first] }: ListedFile): string | null {
    const pigment = first ? fendlePigment(fendles, first) : null
    return pigment && fendleMark(theme, pigment.fill)
  }

  const noteIds = new Set(list.items.flatMap((item) => (isHeading(item) ? [] : item.noteId)))
  const notes = [...noteIds].map((id) => ({ id }))
  return (
    <SelectableList rows={notes}>
      <ListPage
        title="Files"
        back="/"
        controls={<ListSelectionMenu />}
        list={list}
        head={list.items.length > 0 ? <FilesDownloadNotice /> : undefined}
        renderRow={(file) => (
          <FileRow
            file={file}
            title={titleOf(file)}
            fendleColor={colourOf(file)}
            onPress={() => open(file)}
          />
        )}
        nothing={
          <EmptyState
            glyph={FilesKindIcon}
            headline="No files yet"
            line="Pictures, PDFs and other files in your notes appear here."
          />
        }
        onFiltering={() => {}}
        testID="files"
      />
      {openedFile && (
        <FileSheet
          file={list.source.data.find(({ id }) => id === openedFile.id) ?? openedFile}
          noteTitle={titleOf(openedFile)}
          visible={isOpen}
          onClose={() => setIsOpen(false)}
        />
      )}
    </SelectableList>
  )
}
