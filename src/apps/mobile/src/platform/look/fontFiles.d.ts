declare module '*.ttf' {
  /** A number of the bundler's asset registry on the phone, an address on the web. */
  const asset: number | string
  export default asset
}
