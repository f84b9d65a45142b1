import { NoteCardsDevScreen } from '../../../dev/cards/NoteCardsDevScreen'

export default NoteCardsDevScreen
