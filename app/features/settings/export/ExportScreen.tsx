import { appLog } from '@fendles/app/base/frame/appLog'
import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { ExportFormat } from '@fendles/core/wire/export'
import { useEffect, useState } from 'react'
import { ExportScreenView } from './ExportScreenView'
import { exportScreenState } from './exportScreenState'
import { libraryExportOf } from './libraryExport'
import { useLibraryExport } from './useLibraryExport'

export function ExportScreen() {
  const client = useClient()
  const { phase, start, share } = useLibraryExport()
  const [format, setFormat] = useState<ExportFormat>('markdown')
  const offline = !useOnline()
  const isShown = useIsMounted()

  useEffect(() => {
    libraryExportOf(client)
      .findSavedArchive()
      .catch((error) => appLog.warn('export.look', { cause: String(error) }))
  }, [client])

  const startExport = () => start(format, () => isShown.current)

  function shareOrExportAgain(): Promise<void> {
    if (phase.kind === 'done') return share(phase)
    const savedExport = phase.kind === 'error' ? phase.savedExport : null
    return savedExport ? share(savedExport) : startExport()
  }

  return (
    <ExportScreenView
      state={exportScreenState({ format, phase, offline })}
      onChoose={setFormat}
      onExport={startExport}
      onShareOrRetry={shareOrExportAgain}
    />
  )
}
