import { ExportScreen } from '@fendles/app/features/settings/export/ExportScreen'

export default ExportScreen
