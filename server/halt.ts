/** Whoever runs the server is shown this text alone. It may be otherwise in a moment: the server is started again. */
export class Told extends Error {}

/** Only they can put this right, and the text says how. Starting again is no use. */
export class Halt extends Told {}

/** What the server needs isn't there yet, such as its database: whoever starts it can wait. */
export class Late extends Told {}
