import { EdgeStatesPage } from '../../dev/previews/EdgeStatesPage'

export default EdgeStatesPage
