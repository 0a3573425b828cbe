// The entry to the formats of shells and plugins, for the front ends that edit them. The phone imports single modules.

export * from './plugins/contents'
export { parsePluginPackage } from './plugins/parsePluginPackage'
export type * from './plugins/pluginPackage'
export { PLUGIN_LIMITS, PLUGIN_PACKAGE_FORMAT, PLUGIN_PACKAGE_VERSION } from './plugins/pluginPackage'
export { readContributes } from './plugins/readContributes'
export * from './plugins/resolvePluginFiles'
export { PLUGIN_ID_RE } from './shells/checker'
export * from './shells/copies'
export { type ParseAnswer, parseShellDoc, upgradeShellDoc } from './shells/parseShellDoc'
export * from './shells/shellDoc'
export * from './shells/templates'
