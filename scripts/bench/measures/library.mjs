import { runWithoutJit } from '../withoutJit.mjs'

/** The phone's library: a book's way in, and the search in it. */
export default () => runWithoutJit('libraryWork.mjs')
