export { nameOfCopy } from './copyName'
export { inLibrary, picturesOf } from './items'
export { libraryKind } from './kind'
export { compareNames, namedLike, taggedWith } from './search'
