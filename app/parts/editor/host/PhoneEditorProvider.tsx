import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { afterFirstReads } from '@fendles/client/database/afterFirstReads'
import { useTheme } from '@fendles/design/theme/useTheme'
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { editorFonts, editorTheme } from '../editorTheme'
import { loadEditorPage } from '../loadEditorPage'
import { createEditorHost, type PhoneEditorHost } from './createEditorHost'
import { EditorLayer } from './EditorLayer'
import { OverPageContext } from './OverPage'

const EditorHostContext = createContext<PhoneEditorHost | null>(null)

export function usePhoneEditorHost(): PhoneEditorHost {
  const host = useContext(EditorHostContext)
  if (host) return host
  throw new Error('Notes can only be edited inside <PhoneEditorProvider>.')
}

/** Starting the editor's web view is slow, so wait until the first screen has been drawn. */
const START_DELAY_MS = 300

/** Loads the editor page once, for all notes on the screens inside. */
export function PhoneEditorProvider({ children }: { children: ReactNode }) {
  const theme = useTheme()
  const [host] = useState(createEditorHost)
  const client = useClient()
  const [isWanted, setWanted] = useState(false)
  const [overPage, setOverPage] = useState<ReactNode>(null)
  useEffect(() => {
    void afterFirstReads(client).then(() => {
      void loadEditorPage()
      setTimeout(() => setWanted(true), START_DELAY_MS)
    })
  }, [client])
  useEffect(() => host.setTheme(editorTheme(theme)), [host, theme])
  const isOnline = useOnline()
  const [hasFonts, setHasFonts] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: fonts that couldn't load may load once there is a network
  useEffect(() => {
    if (!isWanted || hasFonts) return
    editorFonts().then(
      (fonts) => {
        host.setFonts(fonts)
        setHasFonts(true)
      },
      (error) => {
        appLog.error('editor.fonts', { cause: String(error) })
        // Use the phone's own fonts until the app's have loaded.
        host.setFonts([])
      },
    )
  }, [host, isWanted, hasFonts, isOnline])
  return (
    <EditorHostContext value={host}>
      <OverPageContext value={setOverPage}>{children}</OverPageContext>
      {isWanted && <EditorLayer host={host} />}
      {overPage}
    </EditorHostContext>
  )
}
