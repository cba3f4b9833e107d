/*
 * Hashes and checks passwords with salted scrypt, and creates random tokens and their digests.
 */
import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { Account } from '../cloudData.ts';

const derive = promisify<string, Buffer, number, Buffer>(scrypt);
const HASH_BYTES = 32;

export async function hashPassword(password: string): Promise<Account['password']> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, HASH_BYTES);
  return { salt: salt.toString('hex'), hash: hash.toString('hex') };
}

export async function verifyPassword(password: string, stored: Account['password']): Promise<boolean> {
  // Needs the stored salt and the same length as `hashPassword`, because `timingSafeEqual` throws
  // on buffers of different lengths.
  const hash = await derive(password, Buffer.from(stored.salt, 'hex'), HASH_BYTES);
  return timingSafeEqual(hash, Buffer.from(stored.hash, 'hex'));
}

export const createToken = (): string => randomBytes(32).toString('base64url');

/**
 * Has no salt, so the same token gives the same key for lookups.
 */
export const hashToken = (token: string): string => createHash('sha256').update(token).digest('hex');
