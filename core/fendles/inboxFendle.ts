/** The Inbox holds everything that isn't filed elsewhere, so it can't be renamed, moved or deleted. */
export function isInboxFendle({ parentId, name }: { parentId: string | null; name: string }) {
  return parentId === null && name.trim().toLowerCase() === 'inbox'
}
