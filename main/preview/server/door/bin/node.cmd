@rem Node.js with the door, also where a script of the project has set NODE_OPTIONS itself.
@setlocal
@set NODE_OPTIONS=%TOVA_DOOR_OPTIONS% %NODE_OPTIONS%
@"%TOVA_DOOR_NODE%" %*
