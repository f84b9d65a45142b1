import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import type { Read } from '@fendles/client/reads/makeRead'
import { packedRead, unpackRows } from '@fendles/client/reads/packedRead'
import type { FendleId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { fendleNamer } from '../../fendles/fendleReads'
import type { FendleChoice } from './FilingSheets'

type Fendles = readonly { id: FendleId; name: string }[]

export type ChosenFendles = { added: Fendles; removed: Fendles }

/** Lets the person choose fendles for all picked rows. `sharedRead` gives those on which all of them are. */
export function useFendleChoice(
  sharedRead: Read<{ fendleId: FendleId }>,
  onChosen: (fendles: ChosenFendles) => Promise<void>,
): { choose(): void; choice: Omit<FendleChoice, 'noteIds'> } {
  const client = useClient()
  const [isOpen, setOpen] = useState(false)
  const { data: shared, isError } = useRead(isOpen ? packedRead(sharedRead, ['fendleId']) : null)
  const sharedIds = unpackRows(shared).map(({ fendleId }) => fendleId)
  // A tick that came after the sheet would turn a quick tap into its opposite. Packed, even no
  // fendles are a row, and that tells them from those not read yet.
  const isKnown = shared.length > 0 || isError

  // The sheet would vanish with the bar, which goes with the last picked row.
  function file(chosen: readonly FendleId[]): void {
    setOpen(false)
    const added = chosen.filter((id) => !sharedIds.includes(id))
    const removed = sharedIds.filter((id) => !chosen.includes(id))
    if (added.length + removed.length === 0) return
    afterSheetDismissed(async () => {
      const named = await fendleNamer(client.db)
      await onChosen({ added: added.map(named), removed: removed.map(named) })
    })
  }
  return {
    choose: () => setOpen(true),
    choice: { visible: isOpen && isKnown, sharedIds, onFile: file, onClose: () => setOpen(false) },
  }
}
