import { Gallery } from '../../dev/gallery/Gallery'

export default Gallery
