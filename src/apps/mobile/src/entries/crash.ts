/** Crashes, under one import for other front ends. The app imports the single modules. */

export { CrashBoundary } from '../crash/CrashBoundary'
export { CrashRecall } from '../crash/CrashRecall'
export { CrashScreen } from '../crash/CrashScreen'
export { crashRecord, crashReportText, sameCrash } from '../crash/crashRecord'
export { forgetCrash, installCrashReporter, lastCrash, rememberCrash } from '../crash/lastCrash'
export { RouteErrorBoundary } from '../crash/RouteErrorBoundary'
