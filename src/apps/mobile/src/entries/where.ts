/** Where answers are made, under one import for other front ends. The app imports the single modules. */

export { placeOptions } from '../where/placeOptions'
export { nodeTrouble, providerReady, resolveWhere, shortModel } from '../where/resolveWhere'
export { useWhere, whereCatalog } from '../where/useWhere'
export { WherePill, whereHref } from '../where/WherePill'
export { WhereSheet } from '../where/WhereSheet'
export { reasonText, useWhereWords, whereWord } from '../where/whereWords'
