import { idSchema } from '@fendles/core/ids/recordId'
import { openNote } from '../../base/frame/navigation/openNote'
import { openLink } from '../../base/links/openLink'

export function followNoteLink(link: string, openFile: (id: string) => void): void {
  const [, kind, idText] = /^fendles:\/\/(note|attachment)\/(.+)$/.exec(link) ?? []
  const id = idSchema.safeParse(idText).data
  if (id === undefined) void openLink(link)
  else if (kind === 'note') openNote(id)
  else openFile(id)
}
