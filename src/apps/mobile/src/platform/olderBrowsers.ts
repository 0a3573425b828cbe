/**
 * Does nothing here; the empty export makes it a module.
 */
export {}
