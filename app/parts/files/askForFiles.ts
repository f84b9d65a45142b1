import { failure } from '@fendles/core/wording/failure'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { appLog } from '../../base/frame/appLog'
import { showMessage } from '../../base/frame/appMessage'
import { openAppSettings } from '../../base/platform/appSettings'
import { isDeviceFull } from '../../base/platform/database/isDeviceFull'
import { filePicker } from '../../base/platform/files/filePicker'
import type { PickedSource } from '../../base/platform/files/filePort'
import { NO_ROOM } from './storePickedFiles'

type Source = { label: string; object: string; pick(): Promise<PickedSource[] | null> }

const SOURCES = {
  photos: { label: 'Photos and videos', object: 'Photos', pick: filePicker.pictures },
  camera: { label: 'Camera', object: 'the camera', pick: filePicker.camera },
  attach: { label: 'Files', object: 'Files', pick: filePicker.documents },
} satisfies Record<string, Source>

export type FileSource = keyof typeof SOURCES

type OnPicked = (picked: PickedSource[]) => void

export function askForFiles(onPicked: OnPicked): void {
  const { film } = filePicker
  const { photos, camera, attach } = SOURCES
  const filming: Source[] = film ? [{ ...camera, label: 'Video camera', pick: film }] : []
  const sources: Source[] = [photos, camera, ...filming, attach]
  showActionMenu(
    sources.map((source) => ({ label: source.label, run: () => pickFrom(source, onPicked) })),
  )
}

/** Opens the picker for `source`, or the menu of sources if the browser needs a tap first. */
export function askForFilesFrom(source: FileSource, onPicked: OnPicked): void {
  if (filePicker.mayOpen()) void pickFrom(SOURCES[source], onPicked)
  else askForFiles(onPicked)
}

let openPickers = 0

export const isPicking = () => openPickers > 0

async function pickFrom({ object, pick }: Source, onPicked: OnPicked): Promise<void> {
  openPickers++
  try {
    const picked = await pick()
    if (picked === null) showNotAllowed(object)
    else if (picked.length > 0) onPicked(picked)
  } catch (error) {
    appLog.error('files.pick', { cause: String(error) })
    // Phones copy files as they are picked, which fails if there is no room.
    const detail = isDeviceFull(error) ? NO_ROOM : undefined
    showMessage({ kind: 'failure', text: failure({ verb: 'open', object, detail }) })
  } finally {
    openPickers--
  }
}

export function showNotAllowed(object: string): void {
  showMessage({
    kind: 'failure',
    text: failure({ verb: 'open', object, detail: 'no permission' }),
    action: openAppSettings ? { label: 'Settings', onPress: openAppSettings } : undefined,
  })
}
