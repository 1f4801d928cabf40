import { AccountStatus } from '@/constants'

/** The signed-in user as the platform describes him, or the last known one, kept for offline use. */
export class User {
  /** He connects from a country where the service may be used. */
  inAllowedCountry = false

  constructor(
    /** The name shown for him. */
    public identity: string,
    public email: string,
    /** His household owns the titles. */
    public householdId: string,
    /** The platform's name for the catalogue that serves him; part of most of its addresses. */
    public application: string,
    public status: AccountStatus = AccountStatus.REGISTERED,
  ) {}

  get isRegistered(): boolean {
    return this.status === AccountStatus.REGISTERED
  }

  /** The platform lists his titles, and answers questions about them. */
  get mayUsePlatform(): boolean {
    return this.isRegistered && this.inAllowedCountry
  }

  get isSuspended(): boolean {
    return this.status === AccountStatus.SUSPENDED
  }

  setInAllowedCountryState(value: boolean): void {
    this.inAllowedCountry = value
  }
}
