const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

module.exports = { ...getDefaultConfig(__dirname), watchFolders: [join(__dirname, '../..')] }
