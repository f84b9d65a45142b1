import { FENDLE_DESCRIPTION_MAX_LENGTH } from '@fendles/core/ids/limits'
import { SheetField } from '@fendles/design/sheets/SheetField'
import type { Fendle } from '../fendleReads'
import { useEditFendle } from './useEditFendle'
import { useTextDraft } from './useTextDraft'

/** What belongs on a fendle, in the person's words. New notes are filed by it. */
export function FendleDescriptionField({ fendle }: { fendle: Fendle }) {
  const { describe } = useEditFendle()
  const draft = useTextDraft(fendle.description ?? '', {
    save: (text) => describe(fendle, text),
    editOf: (text) => ({ kind: 'fendle description', id: fendle.id, text }),
  })
  return (
    <SheetField
      label="Description"
      value={draft.text}
      onChangeText={draft.type}
      onBlur={() => void draft.leave()}
      multiline
      maxLength={FENDLE_DESCRIPTION_MAX_LENGTH}
      placeholder="What belongs here? Helps auto-filing."
      testID="fendle-description"
    />
  )
}
