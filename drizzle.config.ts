/** `npm run db:migration` writes the SQL that brings a database from the last migration to the tables as they are now. */
export default {
  dialect: 'postgresql',
  schema: './server/db/schema.ts',
  out: './server/db/migrations',
  casing: 'snake_case',
}
