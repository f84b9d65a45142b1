import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import type { FendleOfAny } from '@fendles/client/reads/fendles/fendlesOfAny'
import type { Read } from '@fendles/client/reads/makeRead'
import { packedRead, unpackRows } from '@fendles/client/reads/packedRead'
import type { FendleId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { fendleNamer } from '../../fendles/fendleReads'

export type ChosenFendle = { id: FendleId; name: string }

export type ChosenFendles = { added: readonly ChosenFendle[]; removed: readonly ChosenFendle[] }

/** `read` finds every fendle with at least one of the selected items. */
export function useFendleChoice(
  read: Read<FendleOfAny>,
  onChosen: (fendles: ChosenFendles) => Promise<void>,
) {
  const client = useClient()
  const [isOpen, setOpen] = useState(false)
  const { data: packed, isError } = useRead(
    isOpen ? packedRead(read, ['fendleId', 'isOnAll']) : null,
  )
  const fendles = unpackRows(packed)
  const idsOf = (isOnAll: number) =>
    fendles.flatMap((fendle) => (fendle.isOnAll === isOnAll ? fendle.fendleId : []))
  const commonIds = idsOf(1)
  // The sheet waits for the data. If a checkmark appeared just before a tap, the tap would remove the fendle instead of
  // adding it. A packed read returns a row even if there are no fendles, so no row means that it is still loading.
  const isReady = packed.length > 0 || isError

  // Waits until the sheet has closed. The change clears the selection, which unmounts this sheet and would cut off its
  // closing animation.
  function file(chosen: readonly FendleId[], removed: readonly FendleId[]): void {
    setOpen(false)
    const added = chosen.filter((id) => !commonIds.includes(id))
    if (added.length + removed.length === 0) return
    afterSheetDismissed(async () => {
      const named = await fendleNamer(client.db)
      await onChosen({ added: added.map(named), removed: removed.map(named) })
    })
  }
  return {
    choose: () => setOpen(true),
    choice: {
      visible: isOpen && isReady,
      currentIds: commonIds,
      partlyIds: idsOf(0),
      onDone: file,
      onClose: () => setOpen(false),
    },
  }
}
