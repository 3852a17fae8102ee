/** Only whoever runs the server can put this right: the text says how, and is all that they are shown. Starting again is no use. */
export class Halt extends Error {}
