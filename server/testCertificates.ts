/* Two certificates for tests. Each has a name of its own, and their keys protect nothing. */

const pem = (label: string, text: string) => `-----BEGIN ${label}-----\n${text.replace(/.{64}/g, '$&\n')}\n-----END ${label}-----\n`
const pair = (cert: string, key: string) => ({ crt: pem('CERTIFICATE', cert), key: pem('PRIVATE KEY', key) })

export const testCertificates = {
  first: pair(
    'MIIBdDCCARqgAwIBAgIUM66R9dxNs8BZfDiBQdVMOrv7jR0wCgYIKoZIzj0EAwIwEDEOMAwGA1UEAwwFZmlyc3QwIBcNMjYxMjI3MDM1OTQ4WhgPMjEyNjEyMDMwMzU5NDhaMBAxDjAMBgNVBAMMBWZpcnN0MFkwEwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAEv0MpgjpcJrOK2lsgI38xbsfX5ftBMaNN3sCr2r7NFgGvJa2rvZmMt/MdpdgiKHO/DEnTV9kiBU6s7ckMDhRF+6NQME4wHQYDVR0OBBYEFI/vUybIFAPSKCJ2gU9zGNP//Y7gMB8GA1UdIwQYMBaAFI/vUybIFAPSKCJ2gU9zGNP//Y7gMAwGA1UdEwEB/wQCMAAwCgYIKoZIzj0EAwIDSAAwRQIhAPmldfJVOYJzievCtBrvoFyO8rb+OzzvjNSwNvCofbX/AiB+Qu2/sTKvAibeK33iOg0LII+p8jlrcSH9ULeW/eA5Kg==',
    'MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgrsRxBu1Xh3/RvuVz+iktm3bRa4+VjEb2UmQviPNl2x6hRANCAAS/QymCOlwms4raWyAjfzFux9fl+0Exo03ewKvavs0WAa8lrau9mYy38x2l2CIoc78MSdNX2SIFTqztyQwOFEX7',
  ),
  second: pair(
    'MIIBdTCCARygAwIBAgIUNjrZdjCBMsgFIwquYCm93ReOpHwwCgYIKoZIzj0EAwIwETEPMA0GA1UEAwwGc2Vjb25kMCAXDTI2MTIyNzAzNTk0OFoYDzIxMjYxMjAzMDM1OTQ4WjARMQ8wDQYDVQQDDAZzZWNvbmQwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAAQjaA0DZjuVlcwwNVceGlHYEuH0Mh7Q+jOHyDHYB5i3dQKtj3tDd5yKy9Rrz500WJjqw1j0WlGW4TX7RzESXnXPo1AwTjAdBgNVHQ4EFgQUGsuOx0iA5PRproS95AzYNrmV4eMwHwYDVR0jBBgwFoAUGsuOx0iA5PRproS95AzYNrmV4eMwDAYDVR0TAQH/BAIwADAKBggqhkjOPQQDAgNHADBEAiBT1GLrYcueT1YaPTAObu+XBNEhbKtB7EtKYn5/3yqTVwIgAUz8lIkMLH9MnoiuI3+hfB/F5dtj2vGLee5YrI+5x2I=',
    'MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgjfe7/gVOue8iScIDw330LCW3tUbLHraxdvSJAnqWoSahRANCAAQjaA0DZjuVlcwwNVceGlHYEuH0Mh7Q+jOHyDHYB5i3dQKtj3tDd5yKy9Rrz500WJjqw1j0WlGW4TX7RzESXnXP',
  ),
}
