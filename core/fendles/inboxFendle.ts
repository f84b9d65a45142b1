/** The Inbox holds the notes that are on no other fendle, so it can't be renamed, nested or deleted. */
export function isInboxFendle({ parentId, name }: { parentId: string | null; name: string }) {
  return parentId === null && name.trim().toLowerCase() === 'inbox'
}
