// At its start the router compares names that are equal. A browser loads the sorting rules of the language for
// that, which delays the first screen noticeably; for equal texts the answer is known without them.
const compare = String.prototype.localeCompare

String.prototype.localeCompare = function (this: string, ...args: Parameters<typeof compare>) {
  return args.length === 1 && String(this) === args[0] ? 0 : compare.apply(this, args)
}
