import { ImportIntroScreen } from '@fendles/app/features/import/ImportIntroScreen'

export default ImportIntroScreen
