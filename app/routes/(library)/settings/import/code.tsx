import { ImportCodeScreen } from '../../../../features/import/ImportCodeScreen'

export default ImportCodeScreen
