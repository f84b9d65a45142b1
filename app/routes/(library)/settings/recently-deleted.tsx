import { DeletedNotesScreen } from '@fendles/app/features/notes/deleted/DeletedNotesScreen'

export default DeletedNotesScreen
