import { DeletedNotesScreen } from '../../../features/notes/deleted/DeletedNotesScreen'

export default DeletedNotesScreen
