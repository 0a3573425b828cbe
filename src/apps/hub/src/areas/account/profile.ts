import type { Area } from '../../area'

/** What the service knows of a person: their profile, and their page on the public web site. */
export function profile() {
  const handleOf = (name: string) => name.toLowerCase().replaceAll(' ', '-')
  return {
    routes: {
      'GET /api/profile': (_, { person }) =>
        Response.json({ profile: { name: person.name, handle: handleOf(person.name) } }),
      'GET /api/network/profile': (_, { world, person }) =>
        // The account's own page is shown; its teammates have yet to show theirs.
        Response.json({ handle: handleOf(person.name), published: person === world.people[0] }),
    },
  } satisfies Area
}
