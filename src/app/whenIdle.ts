/**
 * Puts work off until the browser is idle, or for 300 ms where `requestIdleCallback` is missing.
 */
export const whenIdle = (work: () => void) => ('requestIdleCallback' in window ? requestIdleCallback(work) : setTimeout(work, 300))
