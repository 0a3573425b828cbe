// On the phone the router passes each link to `redirectSystemPath`.
export {}
