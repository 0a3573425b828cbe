// Only a page has something to make quicker before the router starts.
export {}
