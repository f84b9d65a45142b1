/** The Inbox holds what is filed nowhere else, so it stays as and where it is. */
export function isInboxFendle({ parentId, name }: { parentId: string | null; name: string }) {
  return parentId === null && name.trim().toLowerCase() === 'inbox'
}
