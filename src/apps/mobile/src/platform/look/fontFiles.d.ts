declare module '*.ttf' {
  /** A number of the bundler's asset registry on the phone, an address on the web. */
  const asset: number | string
  export default asset
}

/** Only the web build has these. */
declare module '*.woff2' {
  const address: string
  export default address
}
