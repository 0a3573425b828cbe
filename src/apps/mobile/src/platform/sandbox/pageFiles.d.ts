declare module '*.html' {
  /** A number of the bundler's asset registry. */
  const asset: number
  export default asset
}
