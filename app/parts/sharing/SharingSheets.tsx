import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useEffect, useState } from 'react'
import { hostSharingSheets, type SharingSheet } from './openSharing'
import { PeopleSheet } from './PeopleSheet'
import { ShareWindow } from './ShareWindow'

/** Shows the sheets opened by `openShareWindow` and `openPeople`. Rendered once, above all screens. */
export function SharingSheets() {
  const [open, setOpen] = useState<SharingSheet | null>(null)
  useEffect(() => hostSharingSheets(setOpen), [])
  const shown = useLastValueWhileClosing(open !== null, open)
  const close = () => setOpen(null)
  useCloseBeforePage(open !== null, close)
  return (
    <AppSheet visible={open !== null} onClose={close} hideHandle>
      {shown?.kind === 'share' && <ShareWindow key={shown.target.id} {...shown} onClose={close} />}
      {shown?.kind === 'people' && <PeopleSheet key={shown.target.id} {...shown} onClose={close} />}
    </AppSheet>
  )
}
