export { openDatabaseFile as openDatabase, type Database, type Statement } from './databaseFile';
