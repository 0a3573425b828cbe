// A page has no launch splash.
export function holdSplash(): void {}

export function hideSplash(): void {}
