import { ImportIntroScreen } from '../../../../features/import/ImportIntroScreen'

export default ImportIntroScreen
