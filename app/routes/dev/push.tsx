import { DesignV2Push } from '../../dev/DesignV2Push'

export default DesignV2Push
