import { DeletedNotesScreen } from '../../../notes/deleted/DeletedNotesScreen'

export default DeletedNotesScreen
