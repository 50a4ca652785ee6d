import { join } from 'node:path';

/** Holds the sign-in, encrypted; nobody is signed in without it. */
export const signInFile = (userData: string): string => join(userData, 'auth.bin');
