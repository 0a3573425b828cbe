import Constants from 'expo-constants'

export interface BuildSettings {
  /** Where the service answers. Empty: the production app origin; in the web build, the page's own origin. */
  appOrigin: string
  /** "dev", "staging" or "prod". */
  releaseEnv: string
  appOrigins: { prod: string; staging: string; dev: string }
  /** Hosts that serve the phone's interface as a web page. */
  mobileHosts: { prod: string; staging: string; dev: string; devPreview: string }
  /** The host name under which all staging hosts lie. */
  stagingDomain: string
  /** The product's public web site, with the legal pages. */
  siteOrigin: string
  /** The store's web view loads pages of these two domains and their subdomains. */
  productDomain: string
  storeDomain: string
  /** Addresses at this domain belong to the product's staff. */
  staffMailDomain: string
  /** How API tokens begin, shown as a hint where one is typed. */
  apiTokenPrefix: string
  /** Where the install line of the demo data fetches from; nothing answers there. */
  demoOrigin: string
  /** Servers that tell a device its outside address, for direct calls. */
  stunServers: string[]
  /** Where the store answers. Empty: at the service's own address. */
  storeOrigins: { prod: string; staging: string; dev: string }
  models: {
    /** The host that publishes the model registry and our own model files. */
    downloadHost: string
    /** The public model hub. */
    hubOrigin: string
    /** The ed25519 public keys, in base64, that may sign the registry. None: the built-in list alone is used. */
    registryKeys: string[]
    taskAdapterSha256: string
  }
  pocket: {
    /** The one host that gets the person's GitHub token. */
    githubHost: string
    /** A public repository of worker projects, and an entry module in it: what the clone form starts with. */
    exampleRepo: string
    exampleEntry: string
  }
  /** The origin host of the asks that the service's gateway raises. */
  gatewayHost: string
  /** Beside the download host, an update may lie on these. */
  appleHosts: { testFlight: string; appStore: string }
  androidVersionCode: number
  pushProjectId: string
}

/** The settings of this build, from the app configuration. */
export const settings = (Constants.expoConfig?.extra ?? {}) as BuildSettings

export const appVersion = Constants.expoConfig?.version ?? '0.0.0'

export const appleBundleId = (): string | undefined => Constants.expoConfig?.ios?.bundleIdentifier
