/** The path under which tests steer the hub. */
export const CONTROL_PATH = '/_hub/control'
/** Tells the hub to whose world a browser belongs while nobody is signed in there. */
export const WORLD_COOKIE = 'corvane_world'
