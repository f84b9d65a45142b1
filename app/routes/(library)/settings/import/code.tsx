import { ImportCodeScreen } from '@fendles/app/features/import/ImportCodeScreen'

export default ImportCodeScreen
