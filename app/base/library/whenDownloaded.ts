import type { LibraryClient } from '@fendles/client/library/libraryClient'

export function whenDownloaded({ status }: Pick<LibraryClient, 'status'>, work: () => void) {
  let isDone = false
  function check(): void {
    if (isDone || !status.getSnapshot().firstLoadComplete) return
    isDone = true
    work()
  }
  const stopListening = status.subscribe(check)
  check()
  return stopListening
}
