export { LibraryScreen as default } from '../src/notes/library/LibraryScreen'
