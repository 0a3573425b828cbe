/** Where answers are made, under one import for other front ends. The app imports the single modules. */

export { placeOptions } from '../chatTarget/placeOptions'
export { nodeTrouble, providerReady, resolveWhere, shortModel } from '../chatTarget/resolveWhere'
export { useWhere, whereCatalog } from '../chatTarget/useWhere'
export { WherePill, whereHref } from '../chatTarget/WherePill'
export { WhereSheet } from '../chatTarget/WhereSheet'
export { reasonText, useWhereWords, whereWord } from '../chatTarget/whereWords'
