export {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  copyInLibrary,
  editableItem,
  inLibrary,
  removeFromLibrary,
} from './approval'
export { compareNames, namedLike, taggedWith } from './search'
