// Asynchronous throughout: a page that was not loaded securely has no clipboard, which is a failure to tell.

export const copyText = async (text: string): Promise<void> => navigator.clipboard.writeText(text)

export const pasteText = async (): Promise<string> => navigator.clipboard.readText()
