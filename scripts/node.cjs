// Runs before every command: says in plain words that Node.js is too old, in code that the old one can read.
const wanted = require('../package.json').engines.node
const have = process.versions.node.split('.').map(Number)

const ranges = wanted.split(' || ').map((range) => {
  const from = range.replace(/^\D+/, '')
  return { from, parts: from.split('.').map(Number), isOneLine: range[0] === '^' }
})

function fits({ parts, isOneLine }) {
  if (isOneLine && have[0] !== parts[0]) return false
  const differs = [0, 1, 2].find((place) => have[place] !== (parts[place] || 0))
  return differs === undefined || have[differs] > (parts[differs] || 0)
}

if (!ranges.some(fits)) {
  const takes = ranges.map(({ from, parts, isOneLine }) =>
    isOneLine ? `${parts[0]} from ${from} on` : `or any from ${from} on`,
  )
  console.error(`This is Node.js ${process.versions.node}, and Corvane needs another: ${takes.join(', ')}.`)
  process.exit(1)
}
