import { ExportScreen } from '../../../features/settings/export/ExportScreen'

export default ExportScreen
