/** Which day it is in the company's books, as the server has said last. */
export const books = { day: '' }
