/** Waits at least a second. */
export const sleep = (seconds = 3) => new Promise<void>((resolve) => setTimeout(resolve, Math.max(1, seconds) * 1000))
