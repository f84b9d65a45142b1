import { DesignV2Gallery } from '../dev/gallery/DesignV2Gallery'

export default DesignV2Gallery
