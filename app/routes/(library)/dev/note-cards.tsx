import { NoteCardsDevScreen } from '@fendles/app/dev/cards/NoteCardsDevScreen'

export default NoteCardsDevScreen
